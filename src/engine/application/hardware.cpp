#include "engine/application/hardware.h"

#include <fstream>

#include <sys/utsname.h>

#include "engine/core/unicode.h"

namespace Engine::Hardware {

Text Model() {
  for (const char* path : {"/sys/firmware/devicetree/base/model", "/sys/class/dmi/id/product_name"}) {
    std::ifstream file(path);
    std::string content;
    std::getline(file, content, '\0');
    if (const std::string_view name = Unicode::Trim(content); !name.empty()) return name;
  }
  utsname system{};
  uname(&system);
  return fmt::format("{} {}", system.sysname, system.machine);
}

}  // namespace Engine::Hardware
