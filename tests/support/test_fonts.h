#pragma once

#include <cstdlib>
#include <stdexcept>

#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"

namespace Engine {

/// The fonts that `tests/support/fonts.py` describes, in a folder of their own.
struct TestFonts {
  TestFonts() {
    const std::string command = fmt::format("/usr/bin/python3 -B tests/support/fonts.py {}", folder.Path());
    if (std::system(command.c_str()) != 0) throw std::runtime_error(command + " failed");
  }
  Bytes Read(std::string_view name) const { return Files::ReadAll(folder / name); }

  TemporaryFolder folder;
};

}  // namespace Engine
