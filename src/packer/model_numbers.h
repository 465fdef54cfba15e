#pragma once

#include <vector>

#include <tiny_gltf.h>

#include "engine/core/exception.h"

namespace Packer {

/// Reads the numbers of a glTF file. Every offset and size in such a file is checked, and a `FormatException` says what
/// is wrong.
class ModelNumbers {
 public:
  static constexpr size_t kMostItems = 1 << 24;

  explicit ModelNumbers(const tinygltf::Model& model) : _model(model) {}

  /// All items of an accessor, one behind another, with `parts` numbers each. Integers that stand for 0 to 1, or for -1
  /// to 1, become such numbers.
  std::vector<double> Read(int accessor, size_t parts) const;

  template <class T>
  static const T& At(const std::vector<T>& all, int index) {
    if (index < 0 || static_cast<size_t>(index) >= all.size()) {
      throw Engine::FormatException("It refers to what isn't there.");
    }
    return all[static_cast<size_t>(index)];
  }

 private:
  struct Place {
    int view;
    size_t offset;
    size_t stride;
  };
  const uint8_t* Bytes(const Place& place, size_t item, size_t size) const;
  /// Fills the items at `places`, or all of them one after another where that is empty.
  void Fill(std::vector<double>& numbers, size_t parts, size_t has, const tinygltf::Accessor& items, const Place& place,
            const std::vector<size_t>& places) const;

  const tinygltf::Model& _model;
};

}  // namespace Packer
