// Loads the module as the 3D application would, hands it the command line and runs until it has nothing more
// to do. Ends with 0 when the module started and everything that the command line asked for took place.
#include <cstdlib>
#include <iostream>
#include <string>
#include <vector>

#include "host/application.h"
#include "host/console.h"
#include "host/document.h"
#include "host/main_loop.h"
#include "host/module_loader.h"

int main(int argc, char** argv) {
  host::SetConsoleListener([](const host::ConsoleLine& line) { std::cout << line.text << std::endl; });

  std::string error;
  const auto module = host::LoadedModule::Load(HALVO_MODULE, error);
  if (!module) {
    std::cerr << "halvo-host: " << error << '\n';
    return EXIT_FAILURE;
  }
  const bool started = module->Start();
  if (started) {
    host::SetActiveDocument(host::OpenDocument(std::make_unique<host::Document>()));
    module->Send(host::module_message::kInitResources);
    module->SendCommandLine({argv, argv + argc});
    module->Send(host::module_message::kProgramStarted);
    host::RunUntilIdle();
  } else {
    std::cerr << "halvo-host: the module did not start\n";
  }
  module->Send(host::module_message::kWindDown);
  module->End();
  return started && !host::HasFailedRun() ? EXIT_SUCCESS : EXIT_FAILURE;
}
