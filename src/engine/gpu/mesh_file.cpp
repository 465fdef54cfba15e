/*
 * Turns a mesh into bytes and back, and offers the reading side to the asset system for `.mesh`
 * files. The file has no names or offsets, so `Write` and `Read` must handle the same lists in the
 * same order: vertices and their attributes, parts, bones, then the frames of blend shapes.
 * Vertices lead because the mesh checks what follows against them. Content that breaks the format
 * or that the mesh refuses ends in `Reader::Fail`.
 */
#include "engine/gpu/mesh_file.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "engine/content/asset_format.h"

namespace Engine::MeshFile {
namespace {

static_assert(std::endian::native == std::endian::little, "Files hold numbers as the memory does.");

constexpr std::string_view kMark = "nimbra-mesh-1\n";
constexpr uint32_t kMostParts = 256;
constexpr int32_t kChannels = 8;

/// A mesh is a row of lists, each behind the number of its items. An attribute that it lacks is an empty one.
class Writer {
 public:
  template <class T>
  void Add(std::span<const T> items) {
    // Three `int32_t` items take 4 + 12 = 16 bytes, and an empty list is just its count of 0.
    // Items are copied as raw memory, so changing the layout of such a type changes the format.
    const auto count = static_cast<uint32_t>(items.size());
    Append(&count, sizeof count);
    Append(items.data(), items.size_bytes());
  }
  template <class T>
  void Add(const Array<T>& items) {
    Add(std::span<const T>(items.Span()));
  }
  template <class T>
  void AddOne(T item) {
    Append(&item, sizeof item);
  }
  void AddMark() { _bytes.assign(kMark.begin(), kMark.end()); }
  Bytes Take() const { return Bytes(std::span<const uint8_t>(_bytes)); }

 private:
  void Append(const void* from, size_t size) {
    const auto* begin = static_cast<const uint8_t*>(from);
    _bytes.insert(_bytes.end(), begin, begin + size);
  }
  std::vector<uint8_t> _bytes;
};

class Reader {
 public:
  explicit Reader(std::span<const uint8_t> file) : _rest(file) {
    if (!ViewOf(Bytes(Take(std::min(kMark.size(), file.size())))).starts_with(kMark)) Fail();
  }

  template <class T>
  Array<T> List() {
    const auto count = One<uint32_t>();
    // Checked before the array is made, so a wrong count can't ask for a huge one. Dividing avoids
    // an overflow: with 30 bytes left, 7 items of 4 bytes pass and 8 fail.
    if (count > _rest.size() / sizeof(T)) Fail();
    Array<T> items(count);
    if (count > 0) std::memcpy(items.Data(), Take(count * sizeof(T)).data(), count * sizeof(T));
    return items;
  }
  template <class T>
  T One() {
    T item;
    // Copied byte by byte, as a number in the file may lie at an address that doesn't suit its
    // type.
    std::memcpy(&item, Take(sizeof(T)).data(), sizeof(T));
    return item;
  }
  bool IsAtEnd() const { return _rest.empty(); }

  [[noreturn]] static void Fail() { throw FormatException("This is no whole mesh."); }

 private:
  std::span<const uint8_t> Take(size_t size) {
    if (size > _rest.size()) Fail();
    const auto taken = _rest.first(size);
    _rest = _rest.subspan(size);
    return taken;
  }
  std::span<const uint8_t> _rest;
};

void ReadBones(Reader& reader, Mesh& mesh) {
  const auto poses = reader.List<Matrix4x4>();
  const Bytes counts = reader.List<uint8_t>();
  const auto weights = reader.List<BoneWeight>();
  // `SetBoneWeights` compares the counts but not the bone numbers, so those must be checked here.
  if (std::ranges::any_of(weights, [&](const BoneWeight& weight) {
        return weight.bone < 0 || static_cast<size_t>(weight.bone) >= poses.Length();
      })) {
    Reader::Fail();
  }
  mesh.SetBindPoses(poses);
  // Without counts the mesh has no bones. `SetBoneWeights` would refuse an empty list for a mesh
  // that has vertices.
  if (counts.Length() > 0) mesh.SetBoneWeights(counts, weights);
}

void ReadBlendShapes(Reader& reader, Mesh& mesh) {
  // Shapes aren't stored as such: each frame repeats its shape's name, and `AddBlendShapeFrame`
  // puts frames of one name together again. A count that is too high runs out of bytes and fails.
  for (auto frames = reader.One<uint32_t>(); frames > 0; --frames) {
    const Bytes name = reader.List<uint8_t>();
    const auto weight = reader.One<float>();
    const auto positions = reader.List<Vector3>(), normals = reader.List<Vector3>(), tangents = reader.List<Vector3>();
    // An empty list would be refused for its length, while none stands for zero deltas.
    auto orNone = [](const Array<Vector3>& deltas) { return deltas.Length() > 0 ? deltas : nullptr; };
    mesh.AddBlendShapeFrame(ViewOf(name), weight, positions, orNone(normals), orNone(tangents));
  }
}

AssetFormat::Decoded Decode(const AssetFormat::File& file) {
  auto mesh = Read(file.content.Span());
  mesh->SetName(file.key);
  return {.finish = [mesh](const IAssetSource&) -> Value { return mesh; }};
}
const AssetFormat::Adder format({.type = &TypeOf<Mesh>(), .endings = {".mesh"}, .decode = &Decode});

}  // namespace

Bytes Write(const Mesh& mesh) {
  Writer writer;
  writer.AddMark();
  writer.Add(mesh.Vertices());
  writer.Add(mesh.Normals());
  writer.Add(mesh.Tangents());
  writer.Add(mesh.Colors());
  for (int32_t channel = 0; channel < kChannels; ++channel) writer.Add(mesh.GetWideUv(channel));

  writer.AddOne(static_cast<uint32_t>(mesh.SubMeshCount()));
  for (int32_t part = 0; part < mesh.SubMeshCount(); ++part) {
    // The enum's number goes into the file, so reordering `MeshTopology` would change what
    // existing files mean. The indices come with `baseVertex` added, so the base itself needn't be
    // stored.
    writer.AddOne(static_cast<uint32_t>(mesh.GetSubMesh(part).topology));
    writer.Add(mesh.GetIndices(part));
  }

  writer.Add(mesh.BindPoses());
  writer.Add(mesh.BoneCounts());
  writer.Add(mesh.BoneWeights());

  // The reader needs the total before the first frame, hence a loop of its own: shapes with 3
  // frames and 1 frame give 4.
  uint32_t frames = 0;
  for (int32_t shape = 0; shape < mesh.BlendShapeCount(); ++shape) {
    frames += static_cast<uint32_t>(mesh.BlendShapeFrames(shape));
  }
  writer.AddOne(frames);
  const auto count = static_cast<size_t>(mesh.VertexCount());
  // Filled anew for each frame. They have one item per vertex, as every stored frame does, so
  // nothing of the frame before remains.
  const Array<Vector3> positions(count), normals(count), tangents(count);
  for (int32_t shape = 0; shape < mesh.BlendShapeCount(); ++shape) {
    for (int32_t frame = 0; frame < mesh.BlendShapeFrames(shape); ++frame) {
      mesh.ReadBlendShape(shape, frame, positions, normals, tangents);
      writer.Add(BytesOf(mesh.BlendShapeName(shape)));
      writer.AddOne(mesh.BlendShapeWeight(shape, frame));
      for (const auto& deltas : {positions, normals, tangents}) writer.Add(deltas);
    }
  }
  return writer.Take();
}

std::shared_ptr<Mesh> Read(std::span<const uint8_t> file) {
  Reader reader(file);
  auto mesh = std::make_shared<Mesh>();
  try {
    mesh->SetVertices(reader.List<Vector3>());
    mesh->SetNormals(reader.List<Vector3>());
    mesh->SetTangents(reader.List<Vector4>());
    mesh->SetColors(reader.List<Color>());
    for (int32_t channel = 0; channel < kChannels; ++channel) mesh->SetWideUv(channel, reader.List<Vector4>());

    const auto parts = reader.One<uint32_t>();
    if (parts < 1 || parts > kMostParts) Reader::Fail();
    // The parts must exist before `SetIndices` can fill them, which it does in order, each behind
    // the last.
    mesh->SetSubMeshCount(static_cast<int32_t>(parts));
    for (int32_t part = 0; part < static_cast<int32_t>(parts); ++part) {
      const auto topology = reader.One<uint32_t>();
      if (topology > static_cast<uint32_t>(MeshTopology::Points)) Reader::Fail();
      mesh->SetIndices(reader.List<int32_t>(), static_cast<MeshTopology>(topology), part);
    }
    ReadBones(reader, *mesh);
    ReadBlendShapes(reader, *mesh);
  } catch (const ArgumentException&) {
    Reader::Fail();  // an index beyond the vertices, or lists of different lengths
  }
  // Bytes left over mean that the lists were not what the file's writer meant, even if each could
  // be read.
  if (!reader.IsAtEnd()) Reader::Fail();
  return mesh;
}

}  // namespace Engine::MeshFile
