#pragma once

#include <string>
#include <vector>

namespace Packer {

struct ProcessResult {
  int exitCode;
  std::string output;  ///< What the program has written to both streams.
};

/// Runs a program in a folder and waits for it. No shell reads the command. `InvalidOperationException` when there is
/// no such program. Any thread may call this.
ProcessResult RunProcess(const std::vector<std::string>& command, const std::string& folder);

}  // namespace Packer
