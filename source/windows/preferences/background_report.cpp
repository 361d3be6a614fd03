/*
 * Runs work on a detached thread and posts its progress lines and final report to the host's main
 * loop.
 */
#include "windows/preferences/background_report.h"

#include <exception>
#include <system_error>
#include <thread>
#include <utility>

#include "host/main_loop.h"
#include "host/questions.h"

namespace halvo {

bool ReportFromBackground(std::function<std::string(const ShowProgress&)> work) {
  const auto run = [work = std::move(work)] {
    std::string report;
    try {
      report = work([](const std::string& line) { host::PostJob([line] { host::ShowStatus(line); }); });
    } catch (const std::exception& error) {
      // An exception that left the thread would end the whole program, so its text becomes the
      // report.
      report = error.what();
    }
    host::PostJob([report] {
      host::ShowStatus("");
      host::ShowMessage(report);
    });
  };
  try {
    std::thread(run).detach();
    return true;
  } catch (const std::system_error&) {
    return false;
  }
}

}  // namespace halvo
