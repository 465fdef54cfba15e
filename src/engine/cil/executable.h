#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Engine::Cil {

/// The envelope of an assembly: a portable executable, whose sections are addressed as if they had been loaded.
class Executable {
 public:
  explicit Executable(std::string_view file);

  /// From an address to the end of its section.
  std::string_view At(uint32_t address) const;

  std::string_view metadata;
  std::string_view resources;
  uint32_t entryPoint = 0;  ///< A token, or 0.

 private:
  struct Section {
    uint32_t address;
    std::string_view bytes;
  };
  std::vector<Section> _sections;
};

}  // namespace Engine::Cil
