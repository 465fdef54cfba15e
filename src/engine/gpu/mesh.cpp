/*
 * Keeps a mesh's vertices, indices, parts, bones and blend shapes in main memory and hands them to
 * the graphics device when `Storage` is called. Changes to vertices and indices go through
 * `Write`, which refuses a released mesh and sets `isChanged`; `Storage` then uploads once and
 * clears that flag. Bounds and bind poses don't go to the device, so their setters call
 * `Data::Change` instead. Positions must be set first, because the lengths of attributes and the
 * range of indices are checked against them.
 */
#include "engine/gpu/mesh.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <utility>

#include <fmt/format.h>

#include "engine/core/console.h"
#include "engine/gpu/mesh_data.h"
#include "engine/gpu/mesh_storage.h"

namespace Engine {
namespace {

template <class T>
Array<T> ToArray(const std::vector<T>& items) {
  return Array<T>(std::span<const T>(items));
}

}  // namespace

Mesh::Mesh() : _data(std::make_unique<Data>()) {}
Mesh::~Mesh() = default;

// The mesh gets an empty `Data` and not null, because the other methods follow `_data` without a
// check. A later `Storage` call would build the device's side anew.
void Mesh::End(bool now) {
  Object::End(now);
  _data = std::make_unique<Data>();
  _storage = nullptr;
}

std::shared_ptr<Mesh> Mesh::Copy() const {
  auto copy = std::make_shared<Mesh>();
  copy->SetName(Name());
  *copy->_data = Read();
  // The source may have cleared its flags in an upload, but the copy has no storage yet. Without
  // both flags its first `Storage` call would leave out the vertices or the indices.
  copy->_data->isChanged = copy->_data->hasNewIndices = true;
  return copy;
}

Mesh::Data& Mesh::Read() const {
  if (!_data->isReadable) throw InvalidOperationException("The mesh isn't readable.");
  return *_data;
}
// Must come before a change to anything that the device holds. `Change` empties `partsByBone`,
// which may no longer fit. New indices need `ChangeIndices` as well, or the next upload leaves
// them out.
Mesh::Data& Mesh::Write() {
  Data& data = Read().Change();
  data.isChanged = true;
  return data;
}

int32_t Mesh::VertexCount() const { return static_cast<int32_t>(_data->positions.size()); }

Array<Vector3> Mesh::Vertices() const { return ToArray(Read().positions); }
// The change is noted before the caller has written anything, so the writing must be done before
// the next `Storage` call. Setting another number of vertices can leave the span dangling.
std::span<Vector3> Mesh::ChangeVertices() { return Write().positions; }
void Mesh::SetVertices(const Array<Vector3>& positions) {
  Data& data = Write();
  const size_t count = positions ? positions.Length() : 0;
  if (count > Data::kMostVertices) throw ArgumentException("The mesh has too many vertices.", "positions");
  // These lists follow the vertices one by one, so another count makes them meaningless; 4 new
  // positions for 4 old ones keep them. Indices stay either way, even if they now lead too far,
  // which `Storage` checks before it uploads.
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
  // `attribute` lies inside `*_data`, which `Write` changes in place and doesn't replace, so the
  // reference stays good. An empty array passes the check below and removes the attribute.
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
  const auto& wide = Read().uv[Data::Checked(channel, Data::kChannels, "channel")];
  Array<Vector2> uv(wide.size());
  std::ranges::transform(wide, uv.begin(), [](const Vector4& value) { return Vector2{value.x, value.y}; });
  return uv;
}
void Mesh::SetUv(int32_t channel, const Array<Vector2>& uv) {
  Set(_data->uv[Data::Checked(channel, Data::kChannels, "channel")], uv);
}
Array<Vector4> Mesh::GetWideUv(int32_t channel) const {
  return ToArray(Read().uv[Data::Checked(channel, Data::kChannels, "channel")]);
}
void Mesh::SetWideUv(int32_t channel, const Array<Vector4>& uv) {
  Set(_data->uv[Data::Checked(channel, Data::kChannels, "channel")], uv);
}

Array<int32_t> Mesh::Triangles() const {
  std::vector<int32_t> triangles;
  for (int32_t part = 0; part < SubMeshCount(); ++part) {
    // Indices of lines or points would be misread as triangles. The rest can simply be joined,
    // since `GetIndices` has already added each part's `baseVertex`.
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
  const Engine::SubMesh& part = data.parts[Data::Checked(subMesh, data.parts.size(), "subMesh")];
  Array<int32_t> indices(static_cast<size_t>(part.indexCount));
  for (size_t i = 0; i < indices.Length(); ++i) {
    indices[i] = static_cast<int32_t>(data.indices[static_cast<size_t>(part.indexStart) + i]) + part.baseVertex;
  }
  return indices;
}

void Mesh::SetIndices(const Array<int32_t>& indices, MeshTopology topology, int32_t subMesh) {
  Gpu::CheckMember(topology, MeshTopology::Points, "topology");
  Data& data = Write();
  const size_t place = Data::Checked(subMesh, data.parts.size(), "subMesh");
  for (int32_t index : indices) {
    if (index < 0 || index >= VertexCount()) {
      throw ArgumentException(fmt::format("There is no vertex {}.", index), "indices");
    }
  }
  Engine::SubMesh& part = data.parts[place];
  const auto count = static_cast<int32_t>(indices ? indices.Length() : 0);
  // How far the later parts must move. With parts of 6 and 3 indices, giving 9 to part 0 makes
  // this 3, so part 1 starts at 9 and not at 6. A shorter list makes it negative. The parts are
  // taken to lie in the list in their own order.
  const int32_t growth = count - part.indexCount;
  std::vector<uint32_t>& all = data.ChangeIndices();
  const auto begin = all.begin() + part.indexStart;
  all.insert(all.erase(begin, begin + part.indexCount), indices.begin(), indices.end());
  part.topology = topology;
  part.indexCount = count;
  // The new indices already count from the mesh's first vertex; `GetIndices` would add an old base
  // to them.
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
  // Indices behind the last remaining part go, too. Of parts with 6, 3 and 3 indices, a count of 2
  // keeps 6 + 3 = 9.
  const Engine::SubMesh& last = data.parts.back();
  data.ChangeIndices().resize(static_cast<size_t>(last.indexStart) + static_cast<size_t>(last.indexCount));
}
SubMesh Mesh::GetSubMesh(int32_t index) const {
  return _data->parts[Data::Checked(index, _data->parts.size(), "index")];
}
void Mesh::SetSubMesh(int32_t index, const Engine::SubMesh& part, bool keepBounds) {
  Gpu::CheckMember(part.topology, MeshTopology::Points, "part");
  if (part.baseVertex < 0) throw ArgumentException("The first vertex can't have a number below 0.", "part");
  Data& data = Write();
  const auto count = static_cast<int64_t>(data.indices.size());
  // The sum is formed in 64 bits, since two large `int32_t` values could overflow and slip past
  // the check. A part may end exactly where the list does.
  if (part.indexStart < 0 || part.indexCount < 0 || int64_t{part.indexStart} + part.indexCount > count) {
    throw ArgumentException("The part reaches beyond the indices.", "part");
  }
  for (int32_t i = part.indexStart; i < part.indexStart + part.indexCount; ++i) {
    const int64_t vertex = int64_t{data.indices[static_cast<size_t>(i)]} + part.baseVertex;
    if (vertex >= VertexCount()) throw ArgumentException("The part has an index beyond the vertices.", "part");
  }
  data.parts[Data::Checked(index, data.parts.size(), "index")] = part;
  // The list of indices is the same and needn't be uploaded again, but the part may now cover
  // other triangles, so the mesh needs a new number.
  data.ChangeTriangles();
  if (!keepBounds) RecalculateBounds();
}

Bounds Mesh::Bounds() const { return _data->bounds; }
void Mesh::SetBounds(const Engine::Bounds& bounds) { _data->Change().bounds = bounds; }
// Looks at every position, whether an index uses it or not. `Change` is enough here, as new bounds
// need no upload. Without vertices the bounds are the default ones.
void Mesh::RecalculateBounds() {
  Data& data = Read().Change();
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

// Adds up the cross products of the triangles around each vertex, then brings the sum to length 1.
// A cross product is twice as long as the triangle's area is large, so big triangles count for
// more. The corners (0, 0, 0), (0, 1, 0), (1, 0, 0) give (0, 0, -1). A vertex without triangles
// keeps a zero normal.
void Mesh::RecalculateNormals() {
  Data& data = Write();
  data.normals.assign(data.positions.size(), {});
  for (const Engine::SubMesh& part : data.parts) {
    if (part.topology != MeshTopology::Triangles) continue;
    const auto indices =
        std::span(data.indices).subspan(static_cast<size_t>(part.indexStart), static_cast<size_t>(part.indexCount));
    const auto base = static_cast<size_t>(part.baseVertex);  // a sum below 0 becomes too large
    // `IndexEnd` covers the indices of all parts, so this one comparison can spare the check of
    // each triangle.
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
  // Sets the flag even if nothing has changed. Without `release` the upload itself waits for the
  // next `Storage` call; with it, the upload must happen below, before the lists are dropped.
  Write();
  if (!release) return;
  Storage();
  _data->isReadable = false;
  if (!_data->boneCounts.empty() || !_data->shapes.empty()) return;  // renderers still bend it in every frame
  Data rest;
  rest.parts = _data->parts;
  rest.bounds = _data->bounds;
  rest.isReadable = false;
  // Otherwise the next `Storage` call would upload the empty lists over the real ones. Parts and
  // bounds are kept, as `GetSubMesh` and `Bounds` still answer for a released mesh.
  rest.isChanged = false;
  *_data = std::move(rest);
}

Array<Matrix4x4> Mesh::BindPoses() const { return ToArray(_data->bindPoses); }
void Mesh::SetBindPoses(const Array<Matrix4x4>& poses) { _data->Change().bindPoses.assign(poses.begin(), poses.end()); }
void Mesh::SetBoneWeights(const Bytes& counts, const Array<BoneWeight>& weights) {
  Data& data = Write();
  // One list holds the weights of all vertices, cut up by the counts: {2, 1} needs two vertices
  // and three weights, the first two of them for vertex 0. Bone numbers aren't compared with the
  // bind poses.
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
  return frames[Data::Checked(frame, frames.size(), "frame")].weight;
}

void Mesh::AddBlendShapeFrame(const Text& name, float weight, const Array<Vector3>& positions,
                              const Array<Vector3>& normals, const Array<Vector3>& tangents) {
  Data& data = Write();
  Data::Frame frame{weight, {}, {}, {}};
  // No array means no movement: the frame then gets a zero delta for each vertex.
  auto take = [&](std::vector<Vector3>& into, const Array<Vector3>& deltas) {
    if (!deltas) return into.assign(data.positions.size(), {});
    if (deltas.Length() != data.positions.size()) throw ArgumentException("There must be a delta for each vertex.");
    into.assign(deltas.begin(), deltas.end());
  };
  take(frame.positions, positions);
  take(frame.normals, normals);
  take(frame.tangents, tangents);
  // Frames with a known name join that shape. Their weights must grow strictly: 50 and then 100
  // works, 100 twice doesn't. A new shape has no earlier frame to compare with, so this check
  // can't leave an empty one behind.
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
  const Data::Frame& wanted = frames[Data::Checked(frame, frames.size(), "frame")];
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
  // Passes an attribute as plain floats: 4 positions of 3 parts are 12. The item's type must
  // consist of exactly that many floats.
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
  // There is no value if the indices haven't changed since they were last sent, and an empty list
  // if some lead too far. In that second case `hasNewIndices` stays set, so the real list goes out
  // with the first upload that finds enough vertices.
  std::optional<std::span<const uint32_t>> indices;
  if (!isSound) indices.emplace();
  else if (data.hasNewIndices) indices = data.indices;
  data.hasNewIndices = !isSound;
  _storage->Fill(attributes, indices, data.isDynamic);
  return *_storage;
}

}  // namespace Engine
