#pragma once

#include "engine/core/array.h"
#include "packer/mistakes.h"

namespace Packer {

/// C# and what it is compiled with.
struct Code {
  std::vector<std::string> files;  ///< The paths of the C# files, relative to the folder or absolute.
  std::string reference;           ///< The assembly of what the host offers.
  std::string more;                ///< C# that stands in no file.
};

/// The assembly called `name`, as the interpreter takes it. None after mistakes. The same C# gives the same bytes.
Engine::Bytes Compile(const Code& code, const std::string& folder, const std::string& name, Mistakes& mistakes);

}  // namespace Packer
