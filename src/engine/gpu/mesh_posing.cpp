/*
 * Deforms a mesh on the processor and finds how far the vertices of each bone can reach. `Pose`
 * copies the resting mesh into another one, adds the weighted blend shapes and then blends the
 * bones' matrices, so shapes act before bones do. `PartsByBone` works on the resting mesh instead
 * and keeps its boxes for later calls.
 */
#include <algorithm>
#include <optional>

#include "engine/gpu/mesh_data.h"

namespace Engine {
namespace {

/// Turns normals as `move` turns the surface, also where it is stretched. The shader's `WorldNormal` does the same.
Matrix4x4 ForNormals(const Matrix4x4& move) {
  // The cross products of the columns are the inverse transpose but for its scale, and they need
  // no division, so a flattened matrix works too. Doubling x gives the columns (1,0,0), (0,2,0)
  // and (0,0,2): normals lean away from the stretched axis. `side` keeps them from pointing
  // inwards when the matrix mirrors. Lengths aren't kept, so the result has to be normalized.
  const Vector3 x = move.GetColumn(0).XYZ(), y = move.GetColumn(1).XYZ(), z = move.GetColumn(2).XYZ();
  const float side = Vector3::Dot(Vector3::Cross(x, y), z) < 0 ? -1.f : 1.f;
  const Vector3 a = Vector3::Cross(y, z) * side, b = Vector3::Cross(z, x) * side, c = Vector3::Cross(x, y) * side;
  return {a.x, a.y, a.z, 0, b.x, b.y, b.z, 0, c.x, c.y, c.z, 0, 0, 0, 0, 1};
}

}  // namespace

/// Copies the triangles, unless they are here already. Turned ones are seen from behind.
void Mesh::Data::TakeTriangles(const Data& from, bool turned) {
  // What was copied last, and which way round. Posing again from the same triangles then costs
  // only this comparison.
  const Taken wanted{from.triangles, turned};
  if (taken == wanted) return;
  std::vector<uint32_t>& all = ChangeIndices() = from.indices;
  taken = wanted;
  for (const SubMesh& part : from.parts) {
    if (!turned || part.topology != MeshTopology::Triangles) continue;
    const auto begin = static_cast<size_t>(part.indexStart), end = begin + static_cast<size_t>(part.indexCount);
    // Swapping two corners reverses the winding: 0, 1, 2 becomes 0, 2, 1. Indices at the end that
    // make no whole triangle stay as they are.
    for (size_t i = begin; i + 2 < end; i += 3) std::swap(all[i + 1], all[i + 2]);
  }
}

/// A box around all places to which blend shapes can take a vertex.
Bounds Mesh::Data::ReachOf(size_t vertex) const {
  Engine::Bounds reach{positions[vertex], {}};
  for (const Shape& shape : shapes) {
    Engine::Bounds moves;  // begins at no move
    for (const Frame& frame : shape.frames) moves.Include(frame.positions[vertex]);
    // Shapes add up, so their boxes do too: centres and sizes are summed. A vertex at x = 0 with
    // one frame that moves it by 2 gets the centre 1 and the size 2, which is 0 to 2.
    reach = {reach.center + moves.center, reach.size + moves.size};
  }
  return reach;
}

void Mesh::Pose(std::span<const Matrix4x4> bones, std::span<const float> shapeWeights, Mesh& into) const {
  const Data& data = _data->positions.empty() ? Read() : *_data;
  std::vector<Matrix4x4> moves;  // none where nothing follows a bone
  if (!data.boneCounts.empty()) moves.assign(bones.begin(), bones.end());
  // The bind pose applies first and takes a vertex into the bone's space, from where the bone
  // moves it.
  for (size_t i = 0; i < std::min(moves.size(), data.bindPoses.size()); ++i) moves[i] = moves[i] * data.bindPoses[i];
  // The first bone decides for the whole mesh, because the winding is chosen once for all
  // triangles.
  const bool isMirrored = !moves.empty() && moves.front().Determinant() < 0;

  Data& posed = into.Write();
  posed.positions = data.positions;
  posed.normals = data.normals;
  posed.colors = data.colors;
  posed.uv = data.uv;
  posed.TakeTriangles(data, isMirrored);
  posed.parts = data.parts;

  for (size_t i = 0; i < std::min(shapeWeights.size(), data.shapes.size()); ++i) {
    const auto& frames = data.shapes[i].frames;
    const float weight = shapeWeights[i];
    if (weight == 0) continue;
    // Between two frames; the first one grows from nothing, and the last one goes on.
    size_t next = 0;
    while (next + 1 < frames.size() && frames[next].weight < weight) ++next;
    // With frames at 50 and 100, a weight of 75 stops at the second: (75 - 50) / 50 is 0.5,
    // halfway between them. A weight of 120 gives 1.4 and so goes beyond the last frame.
    const float before = next == 0 ? 0 : frames[next - 1].weight, range = frames[next].weight - before;
    // Two frames of the same weight would divide by zero; the later one then counts in full.
    const float part = range == 0 ? 1 : (weight - before) / range;
    for (size_t v = 0; v < posed.positions.size(); ++v) {
      const Vector3 from = next == 0 ? Vector3{} : frames[next - 1].positions[v];
      posed.positions[v] += from + (frames[next].positions[v] - from) * part;
      if (!posed.normals.empty()) posed.normals[v] += frames[next].normals[v] * part;
    }
  }

  if (moves.empty()) return into.RecalculateBounds();
  std::vector<Matrix4x4> turns(moves.size());
  std::ranges::transform(moves, turns.begin(), &ForNormals);
  // Runs through `boneWeights`, where the entries of all vertices follow one another. It has to
  // advance for skipped entries too, or later vertices would read the wrong ones.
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
    // Without a usable weight the vertex stays where the shapes have put it.
    if (sum <= 0) continue;
    // Weights needn't add up to 1. If a bone is missing and 0.5 and 0.25 remain, dividing by 0.75
    // keeps the vertex from being drawn towards the origin.
    posed.positions[v] = position / sum;
    if (!posed.normals.empty()) posed.normals[v] = normal.Normalized();
  }
  into.RecalculateBounds();
}

const std::vector<Mesh::BonePart>& Mesh::PartsByBone() const {
  Data& data = *_data;
  // An empty list means that nothing has been worked out yet.
  if (!data.partsByBone.empty()) return data.partsByBone;
  std::vector<std::optional<Engine::Bounds>> boxes(data.bindPoses.size() + 1);  // the last is for what has no bone
  size_t next = 0;
  for (size_t vertex = 0; vertex < data.positions.size(); ++vertex) {
    const Engine::Bounds reach = data.ReachOf(vertex);
    auto include = [&](std::optional<Engine::Bounds>& box) {
      if (box) box->Include(reach);
      else box = reach;
    };
    // Without bone counts the range is empty, so the vertex goes to the last box.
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
  // Keeps the list from staying empty, which would repeat the work at each call.
  if (data.partsByBone.empty()) data.partsByBone.push_back({-1, Matrix4x4::Identity(), Bounds()});
  return data.partsByBone;
}

}  // namespace Engine
