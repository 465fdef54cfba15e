#include "packer/mistakes.h"

#include <set>

namespace Packer {

std::vector<std::string> Mistakes::Lines() const {
  std::vector<std::string> lines;
  for (const Mistake& mistake : std::set(_all.begin(), _all.end())) {
    const std::string place = mistake.line > 0 ? fmt::format(":{}", mistake.line) : "";
    lines.push_back(fmt::format("{}/{}{}: {}", _folder, mistake.file, place, mistake.message));
  }
  return lines;
}

}  // namespace Packer
