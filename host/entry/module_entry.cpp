// Built into every module: the function through which the host calls it.
#include "headless/module_loader.h"
#include "host/border.h"

extern "C" std::int32_t c4d_main(std::int32_t event, std::int32_t id, void* data) {
  return host::CallModule(0, "message", [&] {
    const host::ModuleEvents events = host::GetModuleEvents();
    switch (event) {
      case host::kModuleStart:
        return events.start();
      case host::kModuleMessage:
        return events.message(id, data);
      case host::kModuleEnd:
        events.end();
        return true;
      default:
        return false;
    }
  });
}
