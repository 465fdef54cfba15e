/*
 * Turns the collected mistakes into lines of text, after a set has sorted them by file, line and
 * message and dropped those that are repeated.
 */
#include "packer/mistakes.h"

#include <filesystem>
#include <set>

namespace Packer {

std::vector<std::string> Mistakes::Lines() const {
  std::vector<std::string> lines;
  for (const Mistake& mistake : std::set(_all.begin(), _all.end())) {
    const std::string file = std::filesystem::path(_folder) / mistake.file;  // which may lie elsewhere
    const std::string place = mistake.line > 0 ? fmt::format(":{}", mistake.line) : "";
    lines.push_back(fmt::format("{}{}: {}", file, place, mistake.message));
  }
  return lines;
}

}  // namespace Packer
