#pragma once

#include <algorithm>
#include <set>
#include <string>

#include <fmt/format.h>

namespace Packer {

/// Gives each thing of a model a name of its own that can stand in a path. Artists' programs often give one to several.
class Names {
 public:
  std::string Take(const std::string& given, const std::string& otherwise) {
    std::string name = given.empty() ? otherwise : given;
    std::ranges::replace_if(name, [](char letter) { return letter == '/' || letter == '[' || letter == '#'; }, '_');
    std::string free = name;
    for (int number = 2; !_taken.insert(free).second; ++number) free = fmt::format("{} {}", name, number);
    return free;
  }

 private:
  std::set<std::string> _taken;
};

}  // namespace Packer
