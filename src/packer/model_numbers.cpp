/*
 * Turns the bytes behind a glTF accessor into doubles, whatever type they are stored in. Read
 * allocates zeros, lets Fill write the plain items and, for a sparse accessor, decodes the changed
 * places and calls Fill again over the first result. Both steps get their addresses from Bytes,
 * which compares them with the view and the buffer before anything is read there.
 */
#include "packer/model_numbers.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace Packer {

using Engine::FormatException;

namespace {

size_t SizeOf(int type) {
  const int size = tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(type));
  if (size < 1) throw FormatException("It has numbers of an unknown type.");
  return static_cast<size_t>(size);
}

template <class T>
double As(const uint8_t* from, bool isNormalized) {
  T number;
  // The bytes may lie at an address that isn't aligned for T, so they are copied rather than read
  // through a cast pointer.
  std::memcpy(&number, from, sizeof number);
  if constexpr (std::is_integral_v<T>) {
    // A signed byte of 127 becomes 1 and -127 becomes -1. -128 would give about -1.008, hence the
    // lower limit.
    if (isNormalized) return std::max(static_cast<double>(number) / std::numeric_limits<T>::max(), -1.0);
  }
  return static_cast<double>(number);
}
double One(const uint8_t* from, int type, bool isNormalized) {
  switch (type) {
    case TINYGLTF_COMPONENT_TYPE_BYTE: return As<int8_t>(from, isNormalized);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return As<uint8_t>(from, isNormalized);
    case TINYGLTF_COMPONENT_TYPE_SHORT: return As<int16_t>(from, isNormalized);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return As<uint16_t>(from, isNormalized);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: return As<uint32_t>(from, isNormalized);
    case TINYGLTF_COMPONENT_TYPE_FLOAT: return As<float>(from, isNormalized);
    default: throw FormatException("It has numbers of an unknown type.");
  }
}

}  // namespace

std::vector<double> ModelNumbers::Read(int accessor, size_t parts) const {
  const tinygltf::Accessor& items = At(_model.accessors, accessor);
  const auto has =
      static_cast<size_t>(std::max(tinygltf::GetNumComponentsInType(static_cast<uint32_t>(items.type)), 0));
  // This comes before the allocation, so a forged count can't ask for a huge vector or overflow
  // the product below.
  if (items.count > kMostItems) throw FormatException("It is too large.");
  // Fewer components than asked for are fine: a VEC3 read with 4 parts leaves 0 in each fourth
  // place.
  if (has < 1 || has > parts) throw FormatException("An attribute has the wrong type.");
  std::vector<double> numbers(items.count * parts);
  if (items.bufferView >= 0) {
    const int stride = items.ByteStride(At(_model.bufferViews, items.bufferView));
    if (stride < 1) throw FormatException("An attribute has the wrong stride.");
    Fill(numbers, parts, has, items, {items.bufferView, items.byteOffset, static_cast<size_t>(stride)}, {});
  }
  if (items.sparse.isSparse) {
    const auto& sparse = items.sparse;
    const auto count = static_cast<size_t>(std::max(sparse.count, 0));
    if (count > items.count) throw FormatException("It changes more items than there are.");
    std::vector<size_t> places(count);
    const size_t size = SizeOf(sparse.indices.componentType);
    for (size_t i = 0; i < count; ++i) {
      const auto* from =
          Bytes({sparse.indices.bufferView, static_cast<size_t>(sparse.indices.byteOffset), size}, i, size);
      places[i] = static_cast<size_t>(One(from, sparse.indices.componentType, false));
      // Fill uses these places as positions in the vector without another check.
      if (places[i] >= items.count) throw FormatException("It changes an item that isn't there.");
    }
    // Sparse values lie tightly packed, so the stride is the size of one item: 12 bytes for three
    // floats.
    const size_t stride = has * SizeOf(items.componentType);
    Fill(numbers, parts, has, items, {sparse.values.bufferView, static_cast<size_t>(sparse.values.byteOffset), stride},
         places);
  }
  return numbers;
}

const uint8_t* ModelNumbers::Bytes(const Place& place, size_t item, size_t size) const {
  const tinygltf::BufferView& view = At(_model.bufferViews, place.view);
  const auto& buffer = At(_model.buffers, view.buffer).data;
  const size_t begin = place.offset + item * place.stride;
  // The offset is compared by itself because a huge one could wrap begin round to a small number.
  // With a view of 24 bytes and items of 12, item 1 begins at 12 and fits, while item 2 begins at
  // 24 and is refused.
  if (place.offset > view.byteLength || begin > view.byteLength || size > view.byteLength - begin ||
      view.byteOffset > buffer.size() || view.byteLength > buffer.size() - view.byteOffset) {
    throw FormatException("It ends too early.");
  }
  return buffer.data() + view.byteOffset + begin;
}

void ModelNumbers::Fill(std::vector<double>& numbers, size_t parts, size_t has, const tinygltf::Accessor& items,
                        const Place& place, const std::vector<size_t>& places) const {
  const size_t size = SizeOf(items.componentType);
  const size_t count = items.sparse.isSparse && !places.empty() ? places.size() : numbers.size() / parts;
  for (size_t i = 0; i < count; ++i) {
    const uint8_t* from = Bytes(place, i, has * size);
    double* into = &numbers[(places.empty() ? i : places[i]) * parts];
    for (size_t part = 0; part < has; ++part)
      into[part] = One(from + part * size, items.componentType, items.normalized);
  }
}

}  // namespace Packer
