/*
 * Fills a mesh from raw bytes whose arrangement the caller describes. The layout methods fix the
 * counts and formats and make room; the write methods then decode bytes by them, so a layout has
 * to be set first. Vertex parts become floats in the mesh's separate arrays, and indices become 32
 * bits wide, whatever the input holds.
 */
#include <algorithm>
#include <cstring>

#include "engine/gpu/device.h"
#include "engine/gpu/mesh_data.h"

namespace Engine {
namespace {

// Gives one component as a float. The bytes are copied out because an attribute may begin at an
// address that isn't aligned for its type. UNorm8 maps 0 to 255 onto 0 to 1, so 51 gives 0.2.
float ReadPart(VertexFormat format, const std::byte* from) {
  switch (format) {
    case VertexFormat::Float32: {
      float value;
      std::memcpy(&value, from, sizeof(value));
      return value;
    }
    case VertexFormat::Float16: {
      _Float16 value;
      std::memcpy(&value, from, sizeof(value));
      return static_cast<float>(value);
    }
    case VertexFormat::UNorm8: return static_cast<float>(std::to_integer<uint8_t>(*from)) / 255;
    case VertexFormat::SNorm8: break;
  }
  // A signed byte reaches -128, and -128 / 127 is a little below -1, hence the limit.
  return std::max(static_cast<float>(static_cast<int8_t>(std::to_integer<uint8_t>(*from))) / 127, -1.f);
}

}  // namespace

/// What an attribute's parts are set through, whatever it is.
float* Mesh::Data::PlaceOf(VertexAttribute attribute, size_t vertex) {
  // The array is resized before the address is taken, so an attribute that the mesh lacked gets
  // one entry for each position. The pointer holds only until that array changes its size.
  switch (attribute) {
    case VertexAttribute::Position: return &positions[vertex].x;
    case VertexAttribute::Normal: return normals.resize(positions.size()), &normals[vertex].x;
    case VertexAttribute::Tangent: return tangents.resize(positions.size()), &tangents[vertex].x;
    case VertexAttribute::Color: return colors.resize(positions.size()), &colors[vertex].r;
    default: {
      auto& channel = uv[static_cast<size_t>(attribute) - static_cast<size_t>(VertexAttribute::Uv0)];
      channel.resize(positions.size());
      return &channel[vertex].x;
    }
  }
}

void Mesh::SetVertexLayout(int32_t vertexCount, const Array<VertexLayout>& layout) {
  if (vertexCount < 0 || static_cast<size_t>(vertexCount) > Data::kMostVertices)
    throw ArgumentOutOfRangeException("vertexCount");
  for (const VertexLayout& part : layout) {
    Gpu::CheckMember(part.attribute, VertexAttribute::Uv7, "layout");
    Gpu::CheckMember(part.format, VertexFormat::SNorm8, "layout");
    if (part.dimension < 1 || part.dimension > 4 || part.stream < 0 || part.stream > 3)
      throw ArgumentException("The layout is wrong.", "layout");
  }
  SetVertices(Array<Vector3>(static_cast<size_t>(vertexCount)));
  _data->layout.assign(layout.begin(), layout.end());
}
void Mesh::SetIndexLayout(int32_t indexCount, bool wide) {
  if (indexCount < 0 || static_cast<size_t>(indexCount) > Data::kMostVertices * 6)
    throw ArgumentOutOfRangeException("indexCount");
  Data& data = Write();
  data.ChangeIndices().assign(static_cast<size_t>(indexCount), 0);
  data.hasWideIndices = wide;
  for (Engine::SubMesh& part : data.parts) {
    // A part that no longer fits becomes empty, so it can't point behind the new indices. With 9
    // indices, a part of 6 that starts at 6 would end at 12 and is emptied.
    if (part.indexStart + part.indexCount > indexCount) part.indexStart = part.indexCount = 0;
  }
}

void Mesh::WriteVertices(std::span<const std::byte> vertices, int32_t start, int32_t stream) {
  // Bytes of one component, looked up by the format's number, so the order has to follow
  // `VertexFormat`.
  static constexpr size_t kSizes[] = {4, 2, 1, 1};
  Data& data = Write();
  size_t stride = 0;
  for (const VertexLayout& part : data.layout) {
    // Bytes from one vertex to the next within this stream. Three Float32 and four UNorm8 make 12
    // + 4 = 16.
    if (part.stream == stream) stride += kSizes[static_cast<size_t>(part.format)] * static_cast<size_t>(part.dimension);
  }
  if (stride == 0) throw InvalidOperationException("The stream has no layout.");
  // Rounds down: 40 bytes at a stride of 16 are two vertices, and the last 8 bytes are ignored.
  const size_t count = vertices.size() / stride;
  if (start < 0 || static_cast<size_t>(start) + count > data.positions.size())
    throw ArgumentOutOfRangeException("start");
  // Here `start` may equal the number of vertices, and `PlaceOf` would then index behind the end.
  if (count == 0) return;
  const std::byte* first = vertices.data();
  for (const VertexLayout& part : data.layout) {
    if (part.stream != stream) continue;
    float* into = data.PlaceOf(part.attribute, static_cast<size_t>(start));
    // Floats in one element of the target array, which is also the step of `into`. Components that
    // the layout doesn't bring keep their values.
    const int32_t room =
        part.attribute == VertexAttribute::Position || part.attribute == VertexAttribute::Normal ? 3 : 4;
    const int32_t taken = std::min(part.dimension, room);  // a position may come with a fourth part, which nobody reads
    const size_t size = kSizes[static_cast<size_t>(part.format)];
    const std::byte* from = first;
    for (size_t vertex = 0; vertex < count; ++vertex, from += stride, into += room) {
      for (int32_t i = 0; i < taken; ++i) into[i] = ReadPart(part.format, from + size * static_cast<size_t>(i));
    }
    // Attributes of a stream lie in a vertex in the order of the layout, so the next one begins
    // where this one ends.
    first += size * static_cast<size_t>(part.dimension);
  }
}

void Mesh::WriteIndices(std::span<const std::byte> indices, int32_t start) {
  Data& data = Write();
  const size_t size = data.hasWideIndices ? 4 : 2, count = indices.size() / size;
  if (start < 0 || static_cast<size_t>(start) + count > data.indices.size()) throw ArgumentOutOfRangeException("start");
  std::vector<uint32_t>& all = data.ChangeIndices();
  for (size_t i = 0; i < count; ++i) {
    // Has to be 0 beforehand, since a narrow index overwrites only two of the four bytes.
    uint32_t index = 0;  // the machine's lowest byte comes first, and so does the file's
    std::memcpy(&index, indices.data() + i * size, size);
    all[static_cast<size_t>(start) + i] = index;
  }
}

}  // namespace Engine
