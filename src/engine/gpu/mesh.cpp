#include "engine/gpu/mesh.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <optional>
#include <utility>

#include <fmt/format.h>

#include "engine/core/console.h"
#include "engine/gpu/mesh_storage.h"

namespace Engine {
namespace {

constexpr size_t kMostVertices = 1 << 24;
constexpr int32_t kChannels = 8;

template <class T>
Array<T> ToArray(const std::vector<T>& items) {
  return Array<T>(std::span<const T>(items));
}

size_t Checked(int32_t index, size_t count, const char* name) {
  if (index < 0 || static_cast<size_t>(index) >= count) throw ArgumentOutOfRangeException(name);
  return static_cast<size_t>(index);
}

/// Turns normals as `move` turns the surface, also where it is stretched. The shader's `WorldNormal` does the same.
Matrix4x4 ForNormals(const Matrix4x4& move) {
  const Vector3 x = move.GetColumn(0).XYZ(), y = move.GetColumn(1).XYZ(), z = move.GetColumn(2).XYZ();
  const float side = Vector3::Dot(Vector3::Cross(x, y), z) < 0 ? -1.f : 1.f;
  const Vector3 a = Vector3::Cross(y, z) * side, b = Vector3::Cross(z, x) * side, c = Vector3::Cross(x, y) * side;
  return {a.x, a.y, a.z, 0, b.x, b.y, b.z, 0, c.x, c.y, c.z, 0, 0, 0, 0, 1};
}

}  // namespace

struct Mesh::Data {
  struct Frame {
    float weight;
    std::vector<Vector3> positions, normals, tangents;
  };
  struct Shape {
    Text name;
    std::vector<Frame> frames;
  };

  std::vector<Vector3> positions;
  std::vector<Vector3> normals;
  std::vector<Vector4> tangents;
  std::vector<Color> colors;
  std::array<std::vector<Vector4>, kChannels> uv;
  std::vector<uint32_t> indices;  // `ChangeIndices` gives them to whoever writes
  std::vector<SubMesh> parts{1};
  Engine::Bounds bounds;

  std::vector<VertexLayout> layout;
  bool hasWideIndices = true;

  std::vector<Matrix4x4> bindPoses;
  std::vector<uint8_t> boneCounts;
  std::vector<BoneWeight> boneWeights;
  std::vector<Shape> shapes;
  std::vector<BonePart> partsByBone;  // empty until somebody asks

  bool isDynamic = false;
  bool isReadable = true;
  // What the device doesn't know yet:
  bool isChanged = true;
  bool hasNewIndices = true;
  std::optional<size_t> indexEnd;

  std::vector<uint32_t>& ChangeIndices() {
    hasNewIndices = true;
    indexEnd.reset();
    return indices;
  }
  void TurnTriangles() {
    std::vector<uint32_t>& all = ChangeIndices();
    for (const SubMesh& part : parts) {
      if (part.topology != MeshTopology::Triangles) continue;
      const auto begin = static_cast<size_t>(part.indexStart), end = begin + static_cast<size_t>(part.indexCount);
      for (size_t i = begin; i + 2 < end; i += 3) std::swap(all[i + 1], all[i + 2]);
    }
  }
  /// One more than the highest index.
  size_t IndexEnd() {
    if (!indexEnd) indexEnd = indices.empty() ? 0 : size_t{std::ranges::max(indices)} + 1;
    return *indexEnd;
  }

  const Shape& ShapeAt(int32_t shape) const { return shapes[Checked(shape, shapes.size(), "shape")]; }

  /// A box around all places to which blend shapes can take a vertex.
  Engine::Bounds ReachOf(size_t vertex) const {
    Engine::Bounds reach{positions[vertex], {}};
    for (const Shape& shape : shapes) {
      Engine::Bounds moves;  // begins at no move
      for (const Frame& frame : shape.frames) moves.Include(frame.positions[vertex]);
      reach = {reach.center + moves.center, reach.size + moves.size};
    }
    return reach;
  }

  /// What an attribute's parts are set through, whatever it is.
  float* Parts(VertexAttribute attribute, size_t vertex) {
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
};

Mesh::Mesh() : _data(std::make_unique<Data>()) {}
Mesh::~Mesh() = default;

void Mesh::End(bool now) {
  Object::End(now);
  _data = std::make_unique<Data>();
  _storage = nullptr;
}

std::shared_ptr<Mesh> Mesh::Copy() const {
  auto copy = std::make_shared<Mesh>();
  copy->SetName(Name());
  *copy->_data = Read();
  copy->_data->isChanged = copy->_data->hasNewIndices = true;
  return copy;
}

void Mesh::Pose(std::span<const Matrix4x4> bones, std::span<const float> shapeWeights, Mesh& into) const {
  const Data& data = _data->positions.empty() ? Read() : *_data;
  Data& posed = into.Write();
  posed.positions = data.positions;
  posed.normals = data.normals;
  posed.colors = data.colors;
  posed.uv = data.uv;
  if (posed.indices != data.indices) posed.ChangeIndices() = data.indices;
  posed.parts = data.parts;

  for (size_t i = 0; i < std::min(shapeWeights.size(), data.shapes.size()); ++i) {
    const auto& frames = data.shapes[i].frames;
    const float weight = shapeWeights[i];
    if (weight == 0) continue;
    // Between two frames; the first one grows from nothing, and the last one goes on.
    size_t next = 0;
    while (next + 1 < frames.size() && frames[next].weight < weight) ++next;
    const float before = next == 0 ? 0 : frames[next - 1].weight, range = frames[next].weight - before;
    const float part = range == 0 ? 1 : (weight - before) / range;
    for (size_t v = 0; v < posed.positions.size(); ++v) {
      const Vector3 from = next == 0 ? Vector3{} : frames[next - 1].positions[v];
      posed.positions[v] += from + (frames[next].positions[v] - from) * part;
      if (!posed.normals.empty()) posed.normals[v] += frames[next].normals[v] * part;
    }
  }

  if (data.boneCounts.empty() || bones.empty()) return into.RecalculateBounds();
  std::vector<Matrix4x4> moves(bones.begin(), bones.end()), turns(bones.size());
  for (size_t i = 0; i < std::min(moves.size(), data.bindPoses.size()); ++i) moves[i] = moves[i] * data.bindPoses[i];
  std::ranges::transform(moves, turns.begin(), &ForNormals);
  if (moves.front().Determinant() < 0) posed.TurnTriangles();  // a mirror shows them from behind
  size_t next = 0;
  for (size_t v = 0; v < posed.positions.size(); ++v) {
    Vector3 position, normal;
    float sum = 0;
    for (uint8_t i = 0; i < data.boneCounts[v]; ++i, ++next) {
      const auto& [bone, weight] = data.boneWeights[next];
      if (bone < 0 || static_cast<size_t>(bone) >= moves.size()) continue;
      const auto which = static_cast<size_t>(bone);
      position += moves[which].TransformPoint(posed.positions[v]) * weight;
      if (!posed.normals.empty()) normal += turns[which].TransformVector(posed.normals[v]) * weight;
      sum += weight;
    }
    if (sum <= 0) continue;
    posed.positions[v] = position / sum;
    if (!posed.normals.empty()) posed.normals[v] = normal.Normalized();
  }
  into.RecalculateBounds();
}

Mesh::Data& Mesh::Read() const {
  if (!_data->isReadable) throw InvalidOperationException("The mesh isn't readable.");
  return *_data;
}
Mesh::Data& Mesh::Write() {
  Data& data = Read();
  data.isChanged = true;
  data.partsByBone.clear();
  return data;
}

const std::vector<Mesh::BonePart>& Mesh::PartsByBone() const {
  Data& data = *_data;
  if (!data.partsByBone.empty()) return data.partsByBone;
  std::vector<std::optional<Engine::Bounds>> boxes(data.bindPoses.size() + 1);  // the last is for what has no bone
  size_t next = 0;
  for (size_t vertex = 0; vertex < data.positions.size(); ++vertex) {
    const Engine::Bounds reach = data.ReachOf(vertex);
    auto include = [&](std::optional<Engine::Bounds>& box) {
      if (box) box->Include(reach);
      else box = reach;
    };
    const size_t end = next + (data.boneCounts.empty() ? 0 : data.boneCounts[vertex]);
    if (next == end) include(boxes.back());
    for (; next < end; ++next) {
      const auto bone = static_cast<size_t>(data.boneWeights[next].bone);  // a number below 0 becomes too large
      if (bone < data.bindPoses.size()) include(boxes[bone]);
    }
  }
  for (size_t bone = 0; bone < boxes.size(); ++bone) {
    if (!boxes[bone]) continue;
    if (bone == data.bindPoses.size()) data.partsByBone.push_back({-1, Matrix4x4::Identity(), *boxes[bone]});
    else data.partsByBone.push_back({static_cast<int32_t>(bone), data.bindPoses[bone], *boxes[bone]});
  }
  if (data.partsByBone.empty()) data.partsByBone.push_back({-1, Matrix4x4::Identity(), Bounds()});
  return data.partsByBone;
}

std::shared_ptr<Mesh> Mesh::Cube() {
  auto cube = std::make_shared<Mesh>();
  std::vector<Vector3> positions, normals;
  std::vector<Vector2> uv;
  std::vector<int32_t> triangles;
  for (const Vector3& normal : {Vector3{0, 0, -1}, {0, 0, 1}, {-1, 0, 0}, {1, 0, 0}, {0, -1, 0}, {0, 1, 0}}) {
    const Quaternion turn = Quaternion::LookRotation(-normal, normal.y == 0 ? Vector3{0, 1, 0} : Vector3{0, 0, 1});
    const auto first = static_cast<int32_t>(positions.size());
    for (const Vector2& corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
      positions.push_back(turn * Vector3{corner.x - 0.5f, corner.y - 0.5f, -0.5f});
      normals.push_back(normal);
      uv.push_back(corner);
    }
    for (int32_t index : {0, 1, 2, 0, 2, 3}) triangles.push_back(first + index);
  }
  cube->SetVertices(ToArray(positions));
  cube->SetNormals(ToArray(normals));
  cube->SetUv(ToArray(uv));
  cube->SetTriangles(ToArray(triangles));
  return cube;
}

std::shared_ptr<Mesh> Mesh::Quad() {
  auto quad = std::make_shared<Mesh>();
  quad->SetVertices({{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}});
  quad->SetNormals({{0, 0, -1}, {0, 0, -1}, {0, 0, -1}, {0, 0, -1}});
  quad->SetUv({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
  quad->SetTriangles({0, 1, 2, 0, 2, 3});
  return quad;
}

int32_t Mesh::VertexCount() const { return static_cast<int32_t>(_data->positions.size()); }

Array<Vector3> Mesh::Vertices() const { return ToArray(Read().positions); }
std::span<Vector3> Mesh::ChangeVertices() { return Write().positions; }
void Mesh::SetVertices(const Array<Vector3>& positions) {
  Data& data = Write();
  const size_t count = positions ? positions.Length() : 0;
  if (count > kMostVertices) throw ArgumentException("The mesh has too many vertices.", "positions");
  if (count != data.positions.size()) {
    data.normals.clear();
    data.tangents.clear();
    data.colors.clear();
    for (auto& channel : data.uv) channel.clear();
    data.boneCounts.clear();
    data.boneWeights.clear();
    data.shapes.clear();
  }
  data.positions.assign(positions.begin(), positions.end());
  RecalculateBounds();
}

template <class T, class S>
void Mesh::Set(std::vector<T>& attribute, const Array<S>& values) {
  Write();
  const size_t count = values ? values.Length() : 0;
  if (count != 0 && count != _data->positions.size()) {
    throw ArgumentException(fmt::format("The mesh has {} vertices, and not {}.", _data->positions.size(), count));
  }
  if constexpr (std::is_same_v<T, S>) {
    attribute.assign(values.begin(), values.end());
  } else {
    attribute.clear();
    for (const S& value : values) attribute.push_back({value.x, value.y});
  }
}

Array<Vector3> Mesh::Normals() const { return ToArray(Read().normals); }
void Mesh::SetNormals(const Array<Vector3>& normals) { Set(_data->normals, normals); }
Array<Vector4> Mesh::Tangents() const { return ToArray(Read().tangents); }
void Mesh::SetTangents(const Array<Vector4>& tangents) { Set(_data->tangents, tangents); }
Array<Color> Mesh::Colors() const { return ToArray(Read().colors); }
void Mesh::SetColors(const Array<Color>& colors) { Set(_data->colors, colors); }

Array<Vector2> Mesh::GetUv(int32_t channel) const {
  const auto& wide = Read().uv[Checked(channel, kChannels, "channel")];
  Array<Vector2> uv(wide.size());
  std::ranges::transform(wide, uv.begin(), [](const Vector4& value) { return Vector2{value.x, value.y}; });
  return uv;
}
void Mesh::SetUv(int32_t channel, const Array<Vector2>& uv) {
  Set(_data->uv[Checked(channel, kChannels, "channel")], uv);
}
Array<Vector4> Mesh::GetWideUv(int32_t channel) const {
  return ToArray(Read().uv[Checked(channel, kChannels, "channel")]);
}
void Mesh::SetWideUv(int32_t channel, const Array<Vector4>& uv) {
  Set(_data->uv[Checked(channel, kChannels, "channel")], uv);
}

Array<int32_t> Mesh::Triangles() const {
  std::vector<int32_t> triangles;
  for (int32_t part = 0; part < SubMeshCount(); ++part) {
    if (_data->parts[static_cast<size_t>(part)].topology != MeshTopology::Triangles) continue;
    const Array<int32_t> indices = GetIndices(part);
    triangles.insert(triangles.end(), indices.begin(), indices.end());
  }
  return ToArray(triangles);
}
void Mesh::SetTriangles(const Array<int32_t>& indices) {
  SetSubMeshCount(1);
  SetTriangles(indices, 0);
}
void Mesh::SetTriangles(const Array<int32_t>& indices, int32_t subMesh) {
  SetIndices(indices, MeshTopology::Triangles, subMesh);
}

Array<int32_t> Mesh::GetIndices(int32_t subMesh) const {
  const Data& data = Read();
  const Engine::SubMesh& part = data.parts[Checked(subMesh, data.parts.size(), "subMesh")];
  Array<int32_t> indices(static_cast<size_t>(part.indexCount));
  for (size_t i = 0; i < indices.Length(); ++i) {
    indices[i] = static_cast<int32_t>(data.indices[static_cast<size_t>(part.indexStart) + i]) + part.baseVertex;
  }
  return indices;
}

void Mesh::SetIndices(const Array<int32_t>& indices, MeshTopology topology, int32_t subMesh) {
  Gpu::CheckMember(topology, MeshTopology::Points, "topology");
  Data& data = Write();
  const size_t place = Checked(subMesh, data.parts.size(), "subMesh");
  for (int32_t index : indices) {
    if (index < 0 || index >= VertexCount()) {
      throw ArgumentException(fmt::format("There is no vertex {}.", index), "indices");
    }
  }
  Engine::SubMesh& part = data.parts[place];
  const auto count = static_cast<int32_t>(indices ? indices.Length() : 0);
  const int32_t growth = count - part.indexCount;
  std::vector<uint32_t>& all = data.ChangeIndices();
  const auto begin = all.begin() + part.indexStart;
  all.insert(all.erase(begin, begin + part.indexCount), indices.begin(), indices.end());
  part.topology = topology;
  part.indexCount = count;
  part.baseVertex = 0;
  for (size_t i = place + 1; i < data.parts.size(); ++i) data.parts[i].indexStart += growth;
  RecalculateBounds();
}

int32_t Mesh::SubMeshCount() const { return static_cast<int32_t>(_data->parts.size()); }
void Mesh::SetSubMeshCount(int32_t count) {
  constexpr int32_t kMost = 1 << 16;
  if (count < 1 || count > kMost) throw ArgumentOutOfRangeException("count");
  Data& data = Write();
  Engine::SubMesh next;
  next.indexStart = static_cast<int32_t>(data.indices.size());
  const bool shrinks = static_cast<size_t>(count) < data.parts.size();
  data.parts.resize(static_cast<size_t>(count), next);
  if (!shrinks) return;
  const Engine::SubMesh& last = data.parts.back();
  data.ChangeIndices().resize(static_cast<size_t>(last.indexStart) + static_cast<size_t>(last.indexCount));
}
SubMesh Mesh::GetSubMesh(int32_t index) const { return _data->parts[Checked(index, _data->parts.size(), "index")]; }
void Mesh::SetSubMesh(int32_t index, const Engine::SubMesh& part, bool keepBounds) {
  Gpu::CheckMember(part.topology, MeshTopology::Points, "part");
  if (part.baseVertex < 0) throw ArgumentException("The first vertex can't have a number below 0.", "part");
  Data& data = Write();
  const auto count = static_cast<int64_t>(data.indices.size());
  if (part.indexStart < 0 || part.indexCount < 0 || int64_t{part.indexStart} + part.indexCount > count) {
    throw ArgumentException("The part reaches beyond the indices.", "part");
  }
  for (int32_t i = part.indexStart; i < part.indexStart + part.indexCount; ++i) {
    const int64_t vertex = int64_t{data.indices[static_cast<size_t>(i)]} + part.baseVertex;
    if (vertex >= VertexCount()) throw ArgumentException("The part has an index beyond the vertices.", "part");
  }
  data.parts[Checked(index, data.parts.size(), "index")] = part;
  if (!keepBounds) RecalculateBounds();
}

Bounds Mesh::Bounds() const { return _data->bounds; }
void Mesh::SetBounds(const Engine::Bounds& bounds) {
  _data->bounds = bounds;
  _data->partsByBone.clear();  // a mesh without vertices has only these
}
void Mesh::RecalculateBounds() {
  Data& data = Read();
  data.bounds = {};
  if (data.positions.empty()) return;
  constexpr float kFar = std::numeric_limits<float>::infinity();
  Vector3 min = {kFar, kFar, kFar}, max = -min;
  for (const Vector3& place : data.positions) {  // in this order, what isn't a number doesn't count
    min = {std::min(min.x, place.x), std::min(min.y, place.y), std::min(min.z, place.z)};
    max = {std::max(max.x, place.x), std::max(max.y, place.y), std::max(max.z, place.z)};
  }
  data.bounds = Engine::Bounds::FromCorners(min, max);
}

void Mesh::RecalculateNormals() {
  Data& data = Write();
  data.normals.assign(data.positions.size(), {});
  for (const Engine::SubMesh& part : data.parts) {
    if (part.topology != MeshTopology::Triangles) continue;
    const auto indices =
        std::span(data.indices).subspan(static_cast<size_t>(part.indexStart), static_cast<size_t>(part.indexCount));
    const auto base = static_cast<size_t>(part.baseVertex);  // a sum below 0 becomes too large
    const bool isSound = part.baseVertex >= 0 && data.IndexEnd() + base <= data.positions.size();
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
      const size_t a = base + indices[i], b = base + indices[i + 1], c = base + indices[i + 2];
      // Indices that were written raw may lead anywhere. Such triangles don't count.
      if (!isSound && std::max({a, b, c}) >= data.positions.size()) continue;
      const Vector3& corner = data.positions[a];
      const Vector3 normal = Vector3::Cross(data.positions[b] - corner, data.positions[c] - corner);
      data.normals[a] += normal;
      data.normals[b] += normal;
      data.normals[c] += normal;
    }
  }
  for (Vector3& normal : data.normals) {
    const float length = normal.Length();  // tiny triangles count, too
    if (length > 0) normal = normal * (1 / length);
  }
}

void Mesh::Clear() {
  const bool isDynamic = Read().isDynamic;
  _data = std::make_unique<Data>();
  _data->isDynamic = isDynamic;
}
void Mesh::MarkDynamic() { _data->isDynamic = true; }
void Mesh::Apply(bool release) {
  Write();
  if (!release) return;
  Storage();
  _data->isReadable = false;
  if (!_data->boneCounts.empty() || !_data->shapes.empty()) return;  // renderers still bend it in every frame
  Data rest;
  rest.parts = _data->parts;
  rest.bounds = _data->bounds;
  rest.isReadable = false;
  rest.isChanged = false;
  *_data = std::move(rest);
}

void Mesh::SetVertexLayout(int32_t vertexCount, const Array<VertexLayout>& layout) {
  if (vertexCount < 0 || static_cast<size_t>(vertexCount) > kMostVertices)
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
  if (indexCount < 0 || static_cast<size_t>(indexCount) > kMostVertices * 6)
    throw ArgumentOutOfRangeException("indexCount");
  Data& data = Write();
  data.ChangeIndices().assign(static_cast<size_t>(indexCount), 0);
  data.hasWideIndices = wide;
  for (Engine::SubMesh& part : data.parts) {
    if (part.indexStart + part.indexCount > indexCount) part.indexStart = part.indexCount = 0;
  }
}

void Mesh::WriteVertices(std::span<const std::byte> vertices, int32_t start, int32_t stream) {
  static constexpr size_t kSizes[] = {4, 2, 1, 1};
  Data& data = Write();
  size_t stride = 0;
  for (const VertexLayout& part : data.layout) {
    if (part.stream == stream) stride += kSizes[static_cast<size_t>(part.format)] * static_cast<size_t>(part.dimension);
  }
  if (stride == 0) throw InvalidOperationException("The stream has no layout.");
  const size_t count = vertices.size() / stride;
  if (start < 0 || static_cast<size_t>(start) + count > data.positions.size())
    throw ArgumentOutOfRangeException("start");
  if (count == 0) return;
  const std::byte* first = vertices.data();
  for (const VertexLayout& part : data.layout) {
    if (part.stream != stream) continue;
    float* into = data.Parts(part.attribute, static_cast<size_t>(start));
    const int32_t room =
        part.attribute == VertexAttribute::Position || part.attribute == VertexAttribute::Normal ? 3 : 4;
    const int32_t taken = std::min(part.dimension, room);  // a position may come with a fourth part, which nobody reads
    const size_t size = kSizes[static_cast<size_t>(part.format)];
    const std::byte* from = first;
    for (size_t vertex = 0; vertex < count; ++vertex, from += stride, into += room) {
      for (int32_t i = 0; i < taken; ++i) into[i] = ReadPart(part.format, from + size * static_cast<size_t>(i));
    }
    first += size * static_cast<size_t>(part.dimension);
  }
}

float Mesh::ReadPart(VertexFormat format, const std::byte* from) {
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
  return std::max(static_cast<float>(static_cast<int8_t>(std::to_integer<uint8_t>(*from))) / 127, -1.f);
}

void Mesh::WriteIndices(std::span<const std::byte> indices, int32_t start) {
  Data& data = Write();
  const size_t size = data.hasWideIndices ? 4 : 2, count = indices.size() / size;
  if (start < 0 || static_cast<size_t>(start) + count > data.indices.size()) throw ArgumentOutOfRangeException("start");
  std::vector<uint32_t>& all = data.ChangeIndices();
  for (size_t i = 0; i < count; ++i) {
    uint32_t index = 0;  // the machine's lowest byte comes first, and so does the file's
    std::memcpy(&index, indices.data() + i * size, size);
    all[static_cast<size_t>(start) + i] = index;
  }
}

Array<Matrix4x4> Mesh::BindPoses() const { return ToArray(_data->bindPoses); }
void Mesh::SetBindPoses(const Array<Matrix4x4>& poses) {
  _data->bindPoses.assign(poses.begin(), poses.end());
  _data->partsByBone.clear();
}
void Mesh::SetBoneWeights(const Bytes& counts, const Array<BoneWeight>& weights) {
  Data& data = Write();
  size_t sum = 0;
  for (uint8_t count : counts) sum += count;
  if ((counts ? counts.Length() : 0) != data.positions.size() || sum != (weights ? weights.Length() : 0)) {
    throw ArgumentException("The counts fit neither the vertices nor the weights.", "counts");
  }
  data.boneCounts.assign(counts.begin(), counts.end());
  data.boneWeights.assign(weights.begin(), weights.end());
}
Bytes Mesh::BoneCounts() const { return ToArray(_data->boneCounts); }
Array<BoneWeight> Mesh::BoneWeights() const { return ToArray(_data->boneWeights); }

int32_t Mesh::BlendShapeCount() const { return static_cast<int32_t>(_data->shapes.size()); }
int32_t Mesh::FindBlendShape(std::string_view name) const {
  const auto found = std::ranges::find_if(_data->shapes, [&](const auto& shape) { return shape.name == name; });
  return found == _data->shapes.end() ? -1 : static_cast<int32_t>(found - _data->shapes.begin());
}
Text Mesh::BlendShapeName(int32_t shape) const { return _data->ShapeAt(shape).name; }
int32_t Mesh::BlendShapeFrames(int32_t shape) const {
  return static_cast<int32_t>(_data->ShapeAt(shape).frames.size());
}
float Mesh::BlendShapeWeight(int32_t shape, int32_t frame) const {
  const auto& frames = _data->ShapeAt(shape).frames;
  return frames[Checked(frame, frames.size(), "frame")].weight;
}

void Mesh::AddBlendShapeFrame(const Text& name, float weight, const Array<Vector3>& positions,
                              const Array<Vector3>& normals, const Array<Vector3>& tangents) {
  Data& data = Write();
  Data::Frame frame{weight, {}, {}, {}};
  auto take = [&](std::vector<Vector3>& into, const Array<Vector3>& deltas) {
    if (!deltas) return into.assign(data.positions.size(), {});
    if (deltas.Length() != data.positions.size()) throw ArgumentException("There must be a delta for each vertex.");
    into.assign(deltas.begin(), deltas.end());
  };
  take(frame.positions, positions);
  take(frame.normals, normals);
  take(frame.tangents, tangents);
  const int32_t known = FindBlendShape(name);
  auto& shape = known < 0 ? data.shapes.emplace_back(Data::Shape{name, {}}) : data.shapes[static_cast<size_t>(known)];
  if (!shape.frames.empty() && shape.frames.back().weight >= weight) {
    throw ArgumentException("The weights of a shape's frames must grow.", "weight");
  }
  shape.frames.push_back(std::move(frame));
}

void Mesh::ReadBlendShape(int32_t shape, int32_t frame, const Array<Vector3>& positions, const Array<Vector3>& normals,
                          const Array<Vector3>& tangents) const {
  const auto& frames = _data->ShapeAt(shape).frames;
  const Data::Frame& wanted = frames[Checked(frame, frames.size(), "frame")];
  auto give = [](const std::vector<Vector3>& from, const Array<Vector3>& into) {
    if (into) std::copy_n(from.begin(), std::min(from.size(), into.Length()), into.begin());
  };
  give(wanted.positions, positions);
  give(wanted.normals, normals);
  give(wanted.tangents, tangents);
}
void Mesh::ClearBlendShapes() { Write().shapes.clear(); }

Gpu::MeshStorage& Mesh::Storage() const {
  if (!_storage) _storage = std::make_unique<Gpu::MeshStorage>();
  Data& data = *_data;
  if (!std::exchange(data.isChanged, false)) return *_storage;
  std::vector<Gpu::MeshStorage::Attribute> attributes;
  auto add = [&](GLuint location, auto& values, GLint parts) {
    if (!values.empty()) {
      attributes.push_back(
          {location,
           parts,
           {reinterpret_cast<const float*>(values.data()), values.size() * static_cast<size_t>(parts)}});
    }
  };
  add(0, data.positions, 3);
  add(1, data.normals, 3);
  add(2, data.tangents, 4);
  add(3, data.colors, 4);
  for (GLuint channel = 0; channel < 4; ++channel) add(4 + channel, data.uv[channel], 4);
  // Indices that were written raw may lead anywhere, and the device doesn't look.
  const bool isSound = data.IndexEnd() <= data.positions.size();
  if (!isSound) Console::Error(fmt::format("The mesh {} has indices beyond its vertices, and isn't drawn.", Name()));
  std::optional<std::span<const uint32_t>> indices;
  if (!isSound) indices.emplace();
  else if (data.hasNewIndices) indices = data.indices;
  data.hasNewIndices = !isSound;
  _storage->Fill(attributes, indices, data.isDynamic);
  return *_storage;
}

}  // namespace Engine
