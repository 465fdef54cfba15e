/*
 * Converts a glTF file into the engine's files and lists the other files that it refers to.
 * ReadModel looks at the JSON description first, so that unsupported files get a clear message,
 * and then lets tinygltf parse the whole. Each mesh goes through a MeshMaker, whose constructor
 * does all the work, and the keys of the written meshes go to MakeFigure together with the model.
 * Vertices, bones and triangles are all mirrored in x, and these changes depend on each other.
 * PartsOfModel needs only the description and never runs the full reader.
 */
#include "packer/models.h"

#include <algorithm>
#include <numeric>

#include "engine/files/files.h"
#include "engine/gpu/mesh_file.h"
#include "packer/figures.h"
#include "packer/game_file.h"
#include "packer/model_numbers.h"
#include "packer/names.h"
#include "packer/paths.h"

namespace Packer {
namespace {

using namespace Engine;

/// Puts the parts of one mesh together. Each is drawn with a material of its own.
class MeshMaker {
 public:
  // The order matters. The counts have to be complete before any attribute is gathered, since they
  // give the size of the arrays and where each part begins in them. Normals can be calculated only
  // once positions and triangles are set.
  MeshMaker(const tinygltf::Model& model, int index)
      : _model(model), _source(model.meshes[static_cast<size_t>(index)]) {
    for (const tinygltf::Primitive& part : _source.primitives) _counts.push_back(CountOf(part));
    _count = std::accumulate(_counts.begin(), _counts.end(), size_t{0});
    // The limit also keeps all vertex numbers well within int32_t, which AddTriangles uses for
    // them.
    if (_count > ModelNumbers::kMostItems) throw FormatException("It is too large.");
    if (_counts.empty()) throw FormatException("It has a mesh without triangles.");

    _mesh.SetVertices(Mirrored(Attribute<Vector3>("POSITION")));
    if (Has("NORMAL")) _mesh.SetNormals(Mirrored(Attribute<Vector3>("NORMAL")));
    if (Has("TANGENT")) {
      auto tangents = Attribute<Vector4>("TANGENT");
      // A mirror reverses the handedness that w holds, so w changes its sign along with x: (1, 0,
      // 0, 1) becomes (-1, 0, 0, -1).
      for (Vector4& tangent : tangents) tangent = {-tangent.x, tangent.y, tangent.z, -tangent.w};
      _mesh.SetTangents(tangents);
    }
    // Parts without colours become opaque white, since all four numbers are 1 there.
    if (Has("COLOR_0")) _mesh.SetColors(Attribute<Color>("COLOR_0", 1));
    AddUv();
    AddTriangles();
    if (!Has("NORMAL")) _mesh.RecalculateNormals();
    AddBones(index);
    AddBlendShapes();
  }

  const Mesh& Made() const { return _mesh; }

 private:
  // The number of positions counts as the number of vertices of the part. Gather refuses any other
  // attribute whose length differs from it.
  size_t CountOf(const tinygltf::Primitive& part) const {
    const auto positions = part.attributes.find("POSITION");
    if (positions == part.attributes.end()) throw FormatException("It has a mesh without positions.");
    return ModelNumbers::At(_model.accessors, positions->second).count;
  }

  // One part with the attribute is enough. The others then get the value for missing ones, because
  // all parts share one vertex array.
  bool Has(const std::string& name) const {
    return std::ranges::any_of(_source.primitives, [&](const auto& part) { return part.attributes.contains(name); });
  }

  /// The attribute of all parts, one after the other, with `missing` where a part lacks it. `T` is made of floats.
  template <class T>
  Array<T> Attribute(const std::string& name, float missing = 0) const {
    return Gather<T>(missing, [&](size_t part) -> int {
      const auto& attributes = _source.primitives[part].attributes;
      const auto found = attributes.find(name);
      return found == attributes.end() ? -1 : found->second;
    });
  }

  // Lays the accessors of all parts into one array by treating it as a run of floats, so T must
  // consist of floats without gaps. A negative accessor means that the part has none, and its
  // stretch keeps the missing value.
  template <class T, class AccessorOf>
  Array<T> Gather(float missing, const AccessorOf& accessorOf) const {
    constexpr size_t kParts = sizeof(T) / sizeof(float);
    Array<T> all(_count);
    auto* into = reinterpret_cast<float*>(all.Data());
    std::fill_n(into, _count * kParts, missing);
    for (size_t part = 0; part < _counts.size(); ++part) {
      if (const int accessor = accessorOf(part); accessor >= 0) {
        const std::vector<double> numbers = _numbers.Read(accessor, kParts);
        if (numbers.size() != _counts[part] * kParts) throw FormatException("Its attributes differ in length.");
        // Read leaves 0 as the fourth number of a three-part colour, which would make it
        // transparent. Therefore each fourth number is replaced by 1 below.
        const bool isOpaque =
            std::is_same_v<T, Color> && ModelNumbers::At(_model.accessors, accessor).type == TINYGLTF_TYPE_VEC3;
        for (size_t i = 0; i < numbers.size(); ++i) {
          into[i] = isOpaque && i % kParts == kParts - 1 ? 1 : static_cast<float>(numbers[i]);
        }
      }
      // This also moves on past a part without the attribute, or else the next part's values would
      // land on the wrong vertices.
      into += _counts[part] * kParts;
    }
    return all;
  }

  void AddUv() {
    for (int32_t channel = 0; channel < 8; ++channel) {
      const std::string name = fmt::format("TEXCOORD_{}", channel);
      if (!Has(name)) continue;
      // Materials show their picture by the first channel, whichever one the file uses for it.
      auto uv = channel > 0 ? Attribute<Vector2>(name) : PictureUv();
      // The flip has to follow the material's transform, which PictureUv has applied in the file's
      // own coordinates. A height of 0.25 becomes 0.75.
      for (Vector2& point : uv) point.y = 1 - point.y;  // pictures begin at the bottom here
      _mesh.SetUv(channel, uv);
    }
  }

  /// Where each vertex lies in the picture of its part's material.
  Array<Vector2> PictureUv() const {
    std::vector<PictureUse> uses;
    for (const tinygltf::Primitive& part : _source.primitives) uses.push_back(UseOf(part));
    auto uv = Gather<Vector2>(0, [&](size_t part) -> int {
      const auto& attributes = _source.primitives[part].attributes;
      const auto found = attributes.find(fmt::format("TEXCOORD_{}", uses[part].channel));
      return found == attributes.end() ? -1 : found->second;
    });
    Vector2* point = uv.Data();
    for (size_t part = 0; part < _counts.size(); ++part) {
      const auto& [channel, offset, scale, rotation] = uses[part];
      const float cosine = std::cos(rotation), sine = std::sin(rotation);
      // The pointer isn't set back between parts: it goes on through the joined array, and each
      // part ends where the next begins.
      for (const Vector2* end = point + _counts[part]; point != end; ++point) {
        // Scale comes first, then rotation, then offset. Without rotation, a scale of 0.5 and an
        // offset of 0.25 take 1 to 0.75. Both old coordinates are read before the point is
        // overwritten, since each new one needs both.
        const float x = point->x * scale.x, y = point->y * scale.y;
        *point = {offset.x + cosine * x + sine * y, offset.y - sine * x + cosine * y};
      }
    }
    return uv;
  }

  /// How a material places its picture. Tools that make files smaller store coordinates as whole numbers, and the factor
  /// here.
  struct PictureUse {
    int channel = 0;
    Vector2 offset, scale = {1, 1};
    float rotation = 0;
  };
  // A part without a material gets the defaults, which are channel 0 and a transform that changes
  // nothing.
  PictureUse UseOf(const tinygltf::Primitive& part) const {
    if (part.material < 0) return {};
    const tinygltf::TextureInfo& picture =
        ModelNumbers::At(_model.materials, part.material).pbrMetallicRoughness.baseColorTexture;
    PictureUse use{.channel = picture.texCoord};
    const auto found = picture.extensions.find("KHR_texture_transform");
    if (found == picture.extensions.end()) return use;
    const tinygltf::Value& transform = found->second;
    auto number = [](const tinygltf::Value& value, float otherwise) {
      return value.IsNumber() ? static_cast<float>(value.GetNumberAsDouble()) : otherwise;
    };
    for (auto [name, into] : {std::pair("offset", &use.offset), {"scale", &use.scale}}) {
      const tinygltf::Value& pair = transform.Get(name);
      // A pair that is missing or no array leaves the default, and so does a single member that is
      // no number. Thus a broken scale stays 1 rather than collapsing the picture to a point.
      if (pair.IsArray()) *into = {number(pair.Get(0), into->x), number(pair.Get(1), into->y)};
    }
    use.rotation = number(transform.Get("rotation"), 0);
    // The channel in the extension takes precedence over that of the texture itself, which remains
    // where the extension names none.
    use.channel = static_cast<int>(number(transform.Get("texCoord"), static_cast<float>(use.channel)));
    return use;
  }

  // The array is const, but its elements aren't: they are changed in place and the caller's array
  // changes with them. Hand over only freshly gathered arrays, since a second call would undo the
  // first.
  static Array<Vector3> Mirrored(const Array<Vector3>& vectors) {
    for (Vector3& vector : vectors) vector.x = -vector.x;
    return vectors;
  }
  // The mirror is its own inverse, so with one on each side the matrix does for mirrored points
  // what it did for the original ones. A shift by (1, 2, 3) becomes one by (-1, 2, 3).
  static Matrix4x4 Mirrored(const Matrix4x4& matrix) {
    const Matrix4x4 mirror = Matrix4x4::Scale({-1, 1, 1});
    return mirror * matrix * mirror;
  }

  // Makes one submesh of each part, in the file's order. Indices in the file count from the part's
  // own first vertex, so they are shifted to the joined array: after a part with 4 vertices, index
  // 2 of the next part becomes 6.
  void AddTriangles() {
    _mesh.SetSubMeshCount(static_cast<int32_t>(_counts.size()));
    int32_t first = 0;
    for (size_t i = 0; i < _counts.size(); ++i) {
      const tinygltf::Primitive& part = _source.primitives[i];
      std::vector<int32_t> indices;
      if (part.indices >= 0) {
        for (double index : _numbers.Read(part.indices, 1)) {
          // This must be compared before the shift. Afterwards an index that is too large could
          // point to a vertex of the next part and go unnoticed.
          if (index >= static_cast<double>(_counts[i])) throw FormatException("It has an index beyond the vertices.");
          indices.push_back(first + static_cast<int32_t>(index));
        }
      } else {
        indices.resize(_counts[i]);
        // Without indices the vertices are used in the order in which they are stored.
        std::iota(indices.begin(), indices.end(), first);
      }
      const MeshTopology topology = Arrange(indices, part.mode);
      _mesh.SetIndices(Array<int32_t>(std::span<const int32_t>(indices)), topology, static_cast<int32_t>(i));
      first += static_cast<int32_t>(_counts[i]);
    }
  }

  /// As the engine draws them: triangles one by one, and turned, since a mirror shows them from behind.
  static MeshTopology Arrange(std::vector<int32_t>& indices, int mode) {
    if (mode == TINYGLTF_MODE_POINTS) return MeshTopology::Points;
    if (mode == TINYGLTF_MODE_LINE) return MeshTopology::Lines;
    if (mode == TINYGLTF_MODE_LINE_STRIP || mode == TINYGLTF_MODE_LINE_LOOP) {
      // The engine gets a loop as a strip that returns to its beginning: 0 1 2 becomes 0 1 2 0.
      if (mode == TINYGLTF_MODE_LINE_LOOP && !indices.empty()) indices.push_back(indices.front());
      return MeshTopology::LineStrip;
    }
    std::vector<int32_t> triangles;
    if (mode == TINYGLTF_MODE_TRIANGLE_STRIP || mode == TINYGLTF_MODE_TRIANGLE_FAN) {
      // Each index from the third on completes a triangle. In a strip every other one would face
      // the other way, so its last two corners change places: 0 1 2 3 gives 0 1 2 and 1 3 2. A fan
      // gives 0 1 2 and 0 2 3.
      for (size_t i = 2; i < indices.size(); ++i) {
        const bool isFan = mode == TINYGLTF_MODE_TRIANGLE_FAN, isOdd = !isFan && i % 2 == 1;
        triangles.push_back(isFan ? indices[0] : indices[i - 2]);
        triangles.push_back(indices[isOdd ? i : i - 1]);
        triangles.push_back(indices[isOdd ? i - 1 : i]);
      }
    } else {
      triangles = std::move(indices);
      // Leftover indices that make no whole triangle are dropped: of 8, 6 remain.
      triangles.resize(triangles.size() / 3 * 3);
    }
    // Exchanging two corners reverses the direction in which a triangle is wound. This comes last
    // so that lists, strips and fans all pass through it.
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) std::swap(triangles[i + 1], triangles[i + 2]);
    indices = std::move(triangles);
    return MeshTopology::Triangles;
  }

  /// A skin belongs to the node that shows the mesh.
  void AddBones(int mesh) {
    // The first node that shows this mesh with a skin decides. Without such a node, or without
    // joints at the vertices, the mesh stays rigid.
    const auto node =
        std::ranges::find_if(_model.nodes, [&](const auto& each) { return each.mesh == mesh && each.skin >= 0; });
    if (node == _model.nodes.end() || !Has("JOINTS_0")) return;
    const tinygltf::Skin& skin = ModelNumbers::At(_model.skins, node->skin);
    Array<Matrix4x4> poses(skin.joints.size());
    // A skin may leave out its inverse bind matrices, and then these identities are the poses.
    std::ranges::fill(poses, Matrix4x4::Identity());
    if (skin.inverseBindMatrices >= 0) {
      const std::vector<double> numbers = _numbers.Read(skin.inverseBindMatrices, 16);
      if (numbers.size() < poses.Length() * 16) throw FormatException("It has bones without a pose.");
      for (size_t i = 0; i < poses.Length(); ++i) {
        // glTF stores matrices column by column. The copy relies on the sixteen floats of
        // Matrix4x4 lying one behind another in that order, beginning with m00.
        std::copy_n(&numbers[i * 16], 16, &poses[i].m00);
        poses[i] = Mirrored(poses[i]);
      }
    }

    // A byte is enough for each vertex, as eight sets of four joints make 32 weights at most.
    Engine::Bytes counts(_count);
    std::vector<BoneWeight> weights;
    std::vector<std::pair<Array<Vector4>, Array<Vector4>>> sets;
    // The sets have to be numbered without a gap, since the first missing number ends the search.
    for (int set = 0; set < 8 && Has(fmt::format("JOINTS_{}", set)); ++set) {
      sets.emplace_back(
          Attribute<Vector4>(fmt::format("JOINTS_{}", set)), Attribute<Vector4>(fmt::format("WEIGHTS_{}", set)));
    }
    // The weights form one flat list in the order of the vertices, and only the counts tell where
    // those of a vertex end. Shares of 0.7, 0.3, 0 and 0 add two entries and a count of 2. The
    // vertices must therefore stay the outer loop.
    for (size_t vertex = 0; vertex < _count; ++vertex) {
      for (const auto& [joints, shares] : sets) {
        for (const auto& [joint, share] :
             {std::pair(joints[vertex].x, shares[vertex].x),
              {joints[vertex].y, shares[vertex].y},
              {joints[vertex].z, shares[vertex].z},
              {joints[vertex].w, shares[vertex].w}}) {
          // Written this way round, the test also drops a share that is NaN.
          if (!(share > 0)) continue;
          // Only joints with a share get this far, so an unused slot may hold any number.
          if (joint >= static_cast<float>(poses.Length())) throw FormatException("It has a vertex without its bone.");
          weights.push_back({static_cast<int32_t>(joint), share});
          ++counts[vertex];
        }
      }
    }
    _mesh.SetBindPoses(poses);
    _mesh.SetBoneWeights(counts, Array<BoneWeight>(std::span<const BoneWeight>(weights)));
  }

  // The first part decides how many shapes there are. A part with fewer, or without one of the
  // attributes, gets deltas of 0, and so its vertices stay where they are.
  void AddBlendShapes() {
    const size_t count = _source.primitives[0].targets.size();
    const auto given = _source.extras.IsObject() ? _source.extras.Get("targetNames") : tinygltf::Value();
    Names names;
    for (size_t shape = 0; shape < count; ++shape) {
      auto deltas = [&](const char* attribute) {
        return Mirrored(Gather<Vector3>(0, [&](size_t part) -> int {
          const auto& targets = _source.primitives[part].targets;
          if (shape >= targets.size()) return -1;
          const auto found = targets[shape].find(attribute);
          return found == targets[shape].end() ? -1 : found->second;
        }));
      };
      const bool isNamed = given.IsArray() && shape < given.ArrayLen() && given.Get(shape).IsString();
      // Names makes repeated names differ, as in "smile" and "smile 2". A shape without a usable
      // name is called by its number, beginning with "shape0".
      const std::string name =
          names.Take(isNamed ? given.Get(shape).Get<std::string>() : "", fmt::format("shape{}", shape));
      _mesh.AddBlendShapeFrame(name, 100, deltas("POSITION"), deltas("NORMAL"), deltas("TANGENT"));
    }
  }

  const tinygltf::Model& _model;
  const tinygltf::Mesh& _source;
  // This is initialised from the reference above it, so it has to be declared after that.
  ModelNumbers _numbers{_model};
  std::vector<size_t> _counts;  // of the vertices of each part
  size_t _count = 0;
  Mesh _mesh;
};

/// What a file says of itself. It is no object where that can't be read.
Json DescriptionIn(const Engine::Bytes& file, bool isBinary) {
  // A .glb file begins with a header of 12 bytes. Then come the length of the first chunk and its
  // type, with 4 bytes each, and the JSON text follows at 20.
  constexpr size_t kLengthAt = 12, kBegin = 20;  // of the first part of a .glb file
  std::string_view text = ViewOf(file);
  if (isBinary) {
    uint32_t length = 0;
    if (text.size() < kBegin) return {};
    std::memcpy(&length, text.data() + kLengthAt, sizeof length);
    // A length beyond the end of the file does no harm here, as substr takes only what is there.
    text = text.substr(kBegin, length);
  }
  // Bad JSON raises no exception with these arguments but gives a discarded value, which is no
  // object.
  return Json::parse(text, nullptr, false);
}

/// Refuses what the reader would only stumble over, so that nobody looks for damage in a sound file.
void CheckVersion(const Json& description) {
  // What can't be parsed passes, so that the reader itself can report the damage.
  if (!description.is_object()) return;
  const Json asset = description.value("asset", Json::object());  // files of the first version may lack it
  // An asset without a version counts as 1.0 and is refused. A version given as a number instead
  // of a string is turned into text and compared like the others.
  const Json given = asset.is_object() ? asset.value("version", Json("1.0")) : asset;
  const std::string version = given.is_string() ? given.get<std::string>() : given.dump();
  if (!version.starts_with("2")) {
    throw FormatException(fmt::format("It is a glTF {} file, and only glTF 2.0 can be read.", version));
  }
  // These hide meshes or pictures. Without others, a model only looks plainer.
  static constexpr std::string_view kUnreadable[] = {
      "KHR_draco_mesh_compression", "EXT_meshopt_compression", "EXT_texture_webp",
      "EXT_texture_avif",           "KHR_texture_basisu",      "MSFT_texture_dds"};
  // Only extensions that the file requires matter. One that it merely uses has to come with a
  // fallback, so the file is still accepted.
  const Json needed = description.value("extensionsRequired", Json::array());
  for (const std::string_view extension : kUnreadable) {
    if (std::ranges::find(needed, Json(extension)) == needed.end()) continue;
    throw FormatException(fmt::format("It needs {}, which can't be read. Export it without that.", extension));
  }
}

}  // namespace

Files ReadModel(const std::string& path, const std::string& place) {
  tinygltf::TinyGLTF reader;
  // Pictures stay as they are.
  reader.SetImageLoader(
      [](tinygltf::Image* image, const int, std::string*, std::string*, int, int, const unsigned char* bytes, int size,
         void*) {
        // The encoded bytes are kept in the place where tinygltf would otherwise put decoded
        // pixels. Code that reads image.image from this model must expect that.
        image->image.assign(bytes, bytes + std::max(size, 0));
        return true;
      },
      nullptr);
  tinygltf::Model model;
  std::string error, warning;
  const Engine::Bytes file = Engine::Files::ReadAll(path);
  // The first four bytes decide, and not the ending of the path.
  const bool isBinary = ViewOf(file).starts_with("glTF");
  CheckVersion(DescriptionIn(file, isBinary));
  const std::string folder = path.substr(0, path.rfind('/'));
  const auto size = static_cast<unsigned int>(file.Length());
  const bool isRead =
      isBinary ? reader.LoadBinaryFromMemory(&model, &error, &warning, file.Data(), size, folder)
               : reader.LoadASCIIFromString(
                     &model, &error, &warning, reinterpret_cast<const char*>(file.Data()), size, folder);
  // Only the first line of the reader's error is passed on.
  if (!isRead) throw FormatException(error.empty() ? "It is no glTF 2.0 file." : error.substr(0, error.find('\n')));

  Files files;
  Names names;
  const std::string key = KeyOf(place);
  std::vector<std::string> meshes;
  for (int i = 0; i < static_cast<int>(model.meshes.size()); ++i) {
    // All meshes share one set of names. Two with the same name would otherwise get the same key,
    // and the second would replace the first.
    const std::string name = names.Take(model.meshes[static_cast<size_t>(i)].name, fmt::format("mesh{}", i));
    // The keys are added in the order of the meshes, so the key at position i belongs to mesh i of
    // the model.
    meshes.push_back((model.meshes.size() == 1 ? key : key + "/" + name) + ".mesh");
    files[meshes.back()] = MeshFile::Write(MeshMaker(model, i).Made());
  }
  files.merge(MakeFigure(model, place, meshes));
  return files;
}

std::set<std::string> PartsOfModel(const std::string& path, const std::string& place) {
  const Engine::Bytes file = Engine::Files::ReadAll(path);
  const Json description = DescriptionIn(file, ViewOf(file).starts_with("glTF"));
  std::set<std::string> parts;
  for (const char* kind : {"buffers", "images"}) {
    for (const Json& part : description.value(kind, Json::array())) {
      const std::string uri = part.value("uri", "");
      // An entry without a uri has its data inside the model, and a "data:" one carries it in the
      // text itself. Neither is a file of its own.
      if (!uri.empty() && !uri.starts_with("data:")) parts.insert(PathBeside(place, uri));
    }
  }
  return parts;
}

}  // namespace Packer
