// Loads the module as the 3D application would, hands it the command line and runs until it has nothing more
// to do. Then it shows the scene that the command line begins with, or the sample when there is no command
// line. Ends with 0 when the module started and everything that the command line asked for took place.
#include <cstdlib>
#include <iostream>
#include <string>
#include <vector>

#include "headless/module_loader.h"
#include "headless/program.h"
#include "host/application.h"
#include "host/console.h"
#include "host/document.h"
#include "host/main_loop.h"
#include "show_scene.h"

namespace {

// Empty when there is none to show: the command line has options for the module.
host::Location SceneToShow(int argc, char** argv) {
  if (argc < 2) return HALVO_SAMPLE_SCENE;
  return argv[1][0] == '-' ? host::Location() : host::Location(argv[1]);
}

}  // namespace

int main(int argc, char** argv) {
  host::SetConsoleListener([](const host::ConsoleLine& line) { std::cout << line.text << std::endl; });

  if (argc > 2 && argv[1][0] != '-' && argv[2][0] != '-') {
    std::cerr << "halvo-host: one scene at a time, without " << argv[2] << '\n';
    return EXIT_FAILURE;
  }
  std::string error;
  const auto module = host::LoadedModule::Load(HALVO_MODULE, error);
  if (!module) {
    std::cerr << "halvo-host: " << error << '\n';
    return EXIT_FAILURE;
  }
  const bool started = module->Start();
  bool shown = true;
  if (started) {
    host::SetActiveDocument(host::OpenDocument(std::make_unique<host::Document>()));
    module->Send(host::module_message::kInitResources);
    module->SendCommandLine({argv, argv + argc});
    module->Send(host::module_message::kProgramStarted);
    host::RunUntilIdle();
    const host::Location scene = SceneToShow(argc, argv);
    if (!scene.empty() && (shown = ShowScene(scene))) {
      const std::string report = ReportFileOf(scene);
      module->SendCommandLine({argv[0], "-lv_report_pdf", report});
      if (!host::HasFailedRun()) std::cout << "The installation report is in " << report << '\n';
    }
  } else {
    std::cerr << "halvo-host: the module did not start\n";
  }
  module->Send(host::module_message::kWindDown);
  module->End();
  return started && shown && !host::HasFailedRun() ? EXIT_SUCCESS : EXIT_FAILURE;
}
