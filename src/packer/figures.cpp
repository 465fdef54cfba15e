/*
 * Builds the files of a template from a loaded glTF model: JSON documents and embedded pictures,
 * gathered in one map by keys that begin with the model's own. The steps of Make depend on one
 * another. Materials look up pictures by index, meshes look up materials, and clips and bones need
 * the node paths that NameNodes fills in. Positions, rotations and their animation curves are all
 * mirrored along x, so a change to one of these has to be made in the others too.
 */
#include "packer/figures.h"

#include <algorithm>
#include <cmath>
#include <set>

#include <fmt/format.h>

#include "engine/math/matrix.h"
#include "packer/game_file.h"
#include "packer/model_numbers.h"
#include "packer/names.h"
#include "packer/paths.h"

namespace Packer {
namespace {

using namespace Engine;

// The engine's x goes the other way. A rotation keeps its angle then, and its axis turns around but for x.
Vector3 MirroredPosition(const Vector3& position) { return {-position.x, position.y, position.z}; }
// The same signs stand as factors in AddCurves, which mirrors the animated numbers without calling
// this.
Quaternion MirroredRotation(const Quaternion& rotation) { return {rotation.x, -rotation.y, -rotation.z, rotation.w}; }

Json ToJson(const Vector3& vector) { return {vector.x, vector.y, vector.z}; }

class FigureMaker {
 public:
  // The model, the place and the mesh keys are held by reference and have to outlive the maker.
  // Each node starts with an empty path, which means that it hasn't been reached from the scene.
  FigureMaker(const tinygltf::Model& model, const std::string& place, const std::vector<std::string>& meshes)
      : _model(model), _place(place), _key(KeyOf(place)), _meshes(meshes), _paths(model.nodes.size()) {}

  // Works once per maker, since it moves the files out. A model without scenes gives only its
  // pictures and materials.
  Files Make() {
    AddPictures();
    AddMaterials();
    if (_model.scenes.empty()) return std::move(_files);
    // For the key "models/cat" this is "cat". Without a slash, rfind gives npos, and npos + 1
    // wraps to 0, so the whole key is taken.
    _root = _key.substr(_key.rfind('/') + 1);
    // A model that names no default scene has a negative index here, and its first scene is used.
    const auto& scene = ModelNumbers::At(_model.scenes, std::max(_model.defaultScene, 0));
    // This has to come before AddClips and NodesOf, as both read the paths. It also refuses the
    // cycles that would keep NodesOf from ending.
    NameNodes(scene.nodes, "");
    Json root = {{"name", _root}};
    if (AddClips()) root["components"] = {{{"type", "Animator"}, {"controller", _key + "/animator.asset"}}};
    root["children"] = NodesOf(scene.nodes);
    Add(_key + ".template", {{"objects", {root}}});
    return std::move(_files);
  }

 private:
  // A second document under the same key replaces the first. ShowMesh relies on this when it
  // writes the plain material again.
  void Add(const std::string& key, const Json& document) { _files[key] = BytesOf(document.dump()); }

  /// The picture that the material shows, or -1. It may have others, for bumps and shine or in formats that few can read.
  int PictureOf(const tinygltf::Material& material) const {
    // A texture pairs an image with a sampler, so its index isn't that of the image: if texture 2
    // has the source 0, the result is 0.
    const int texture = material.pbrMetallicRoughness.baseColorTexture.index;
    return texture < 0 ? -1 : ModelNumbers::At(_model.textures, texture).source;
  }

  // Keeps _pictures in step with the model's images: each round adds exactly one key, so the size
  // of the list before it is the index of the image.
  void AddPictures() {
    Names names;
    for (const tinygltf::Image& image : _model.images) {
      const int index = static_cast<int>(_pictures.size());
      if (std::ranges::none_of(_model.materials, [&](const auto& each) { return PictureOf(each) == index; })) {
        // An image that no material shows leaves an empty key behind. Without it the later
        // pictures would move up, and materials would show the wrong ones.
        _pictures.emplace_back();
        continue;
      }
      // A picture in a file of its own is only referred to by its key; just its settings are added
      // here.
      if (!image.uri.empty()) {
        _pictures.push_back(KeyOf(PathBeside(_place, image.uri)));
      } else {
        // The bytes of an embedded picture go out unchanged under this ending, so the loader has
        // to leave them encoded instead of turning them into pixels.
        const char* ending = image.mimeType == "image/jpeg" ? ".jpg" : ".png";
        _pictures.push_back(_key + "/pictures/" + names.Take(image.name, "picture") + ending);
        _files[_pictures.back()] = Engine::Bytes(std::span<const uint8_t>(image.image));
      }
      Add(_pictures.back() + ".settings", SettingsOf(index));
    }
  }

  /// How an artist's program shows a picture: beyond its edges, and enlarged.
  Json SettingsOf(int picture) const {
    const char* wrap = "Repeat";
    const char* filter = "Trilinear";
    // The first texture with this picture decides. Others may use it with another sampler, but
    // there is one settings file for each picture. Without a texture or sampler the two defaults
    // stay.
    const auto texture = std::ranges::find(_model.textures, picture, &tinygltf::Texture::source);
    if (texture != _model.textures.end() && texture->sampler >= 0) {
      const tinygltf::Sampler& sampler = ModelNumbers::At(_model.samplers, texture->sampler);
      if (sampler.wrapS == TINYGLTF_TEXTURE_WRAP_CLAMP_TO_EDGE) wrap = "Clamp";
      if (sampler.wrapS == TINYGLTF_TEXTURE_WRAP_MIRRORED_REPEAT) wrap = "Mirror";
      if (sampler.magFilter == TINYGLTF_TEXTURE_FILTER_NEAREST) filter = "Point";
    }
    return {{"wrap", wrap}, {"filter", filter}};
  }

  void AddMaterials() {
    // Colours are stored by the light that they are, and the engine takes them as screens do.
    auto toScreen = [](double light) {
      // This is the sRGB curve, with a straight piece near black. A light of 0.5 becomes about
      // 0.735, and 0.002 becomes about 0.026.
      return light <= 0.0031308 ? light * 12.92 : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
    };
    Names names;
    for (const tinygltf::Material& source : _model.materials) {
      const auto& surface = source.pbrMetallicRoughness;
      const bool isUnlit = source.extensions.contains("KHR_materials_unlit");
      Json material = {{"type", "Material"}, {"name", source.name}, {"shader", isUnlit ? "Unlit" : "Standard"}};
      if (source.doubleSided) material["floats"]["_DoubleSided"] = 1;
      // Any other mode adds nothing here, so the material stays opaque as far as this document
      // says.
      if (source.alphaMode == "MASK") {
        material["keywords"] = Json::array({"_ALPHATEST_ON"});
        material["floats"]["_Cutoff"] = source.alphaCutoff;
      } else if (source.alphaMode == "BLEND") {
        material["renderQueue"] = 3000;
        for (const auto& [name, value] : {std::pair("_SrcBlend", 5), {"_DstBlend", 10}, {"_ZWrite", 0}}) {
          material["floats"][name] = value;
        }
      }
      if (const auto& color = surface.baseColorFactor; color.size() == 4) {
        // The fourth number is the opacity, not an amount of light, and so it isn't converted.
        material["colors"]["_Color"] = {toScreen(color[0]), toScreen(color[1]), toScreen(color[2]), color[3]};
      }
      if (const int picture = PictureOf(source); picture >= 0) {
        // The key can't be one of the empty ones, because AddPictures leaves out only images for
        // which no material gives this index.
        material["textures"]["_MainTex"] = ModelNumbers::At(_pictures, picture);
      }
      _materials.push_back(_key + "/materials/" + names.Take(source.name, "material") + ".asset");
      Add(_materials.back(), material);
    }
    // The name comes from the same Names as those of the model's materials, after them. Only the
    // key is settled here; ShowMesh writes the document once a part needs it.
    _plain = _key + "/materials/" + names.Take("plain", "") + ".asset";
  }

  /// Finds the path of each node as seen from the template's root.
  void NameNodes(const std::vector<int>& nodes, const std::string& around, int depth = 0) {
    constexpr int kDeepest = 100;  // stored documents have a limit, too
    if (depth > kDeepest) throw FormatException("Its nodes are nested too deeply.");
    // Each level has its own Names, so nodes with different parents may share a name; their paths
    // still differ.
    Names names;
    for (const int index : nodes) {
      const tinygltf::Node& node = ModelNumbers::At(_model.nodes, index);
      std::string& path = _paths[static_cast<size_t>(index)];
      // A path is set before its children are visited. A node that comes up again, below itself or
      // below a second parent, therefore has one already. Otherwise its path would be overwritten,
      // and clips and bones would point to the wrong object.
      if (!path.empty()) throw FormatException("A node lies in two others, or in itself.");
      path = around + names.Take(node.name, "node");
      NameNodes(node.children, path + "/", depth + 1);
    }
  }

  // Uses the indices unchecked and sets no limit to the depth, because NameNodes has already
  // walked the same nodes. It must not be called for nodes that NameNodes hasn't seen.
  Json NodesOf(const std::vector<int>& nodes) {
    Json objects = Json::array();
    for (const int index : nodes) {
      const tinygltf::Node& node = _model.nodes[static_cast<size_t>(index)];
      const std::string& path = _paths[static_cast<size_t>(index)];
      // The name is the end of the path, not the node's own name, so that it matches what clips
      // and bones refer to.
      Json object = {{"name", path.substr(path.rfind('/') + 1)}, {"transform", PlaceOf(node)}};
      if (node.mesh >= 0) object["components"] = ShowMesh(node);
      if (!node.children.empty()) object["children"] = NodesOf(node.children);
      objects.push_back(std::move(object));
    }
    return objects;
  }

  // Gives a node's place among its parent's children. Numbers that are left out become those of no
  // movement, no turn and a scale of 1. A matrix replaces all three.
  static Json PlaceOf(const tinygltf::Node& node) {
    auto number = [](const std::vector<double>& numbers, size_t index, float otherwise) {
      return index < numbers.size() ? static_cast<float>(numbers[index]) : otherwise;
    };
    Vector3 position{number(node.translation, 0, 0), number(node.translation, 1, 0), number(node.translation, 2, 0)};
    Quaternion rotation{number(node.rotation, 0, 0), number(node.rotation, 1, 0), number(node.rotation, 2, 0),
                        number(node.rotation, 3, 1)};
    Vector3 scale{number(node.scale, 0, 1), number(node.scale, 1, 1), number(node.scale, 2, 1)};
    if (node.matrix.size() == 16) {
      Matrix4x4 matrix;
      // glTF lists a matrix column by column, and this fills sixteen numbers in a row from m00 on,
      // so Matrix4x4 has to hold its columns in that order. The elements 12 to 14, the
      // translation, then land in m03, m13 and m23.
      std::ranges::copy(node.matrix, &matrix.m00);
      position = {matrix.m03, matrix.m13, matrix.m23};
      rotation = matrix.Rotation();
      scale = matrix.LossyScale();
    }
    // The scale keeps its signs: mirroring x before and after scaling along the axes cancels out.
    return {{"position", ToJson(MirroredPosition(position))},
            {"rotation", ToJson(MirroredRotation(rotation).Normalized().EulerAngles())},
            {"scale", ToJson(scale)}};
  }

  Json ShowMesh(const tinygltf::Node& node) {
    const tinygltf::Mesh& mesh = ModelNumbers::At(_model.meshes, node.mesh);
    Json materials = Json::array();
    // One material for each part, in the order of the parts, even if several share one.
    for (const tinygltf::Primitive& part : mesh.primitives) {
      if (part.material < 0) Add(_plain, {{"type", "Material"}, {"shader", "Standard"}});
      materials.push_back(part.material < 0 ? _plain : ModelNumbers::At(_materials, part.material));
    }
    const std::string& key = _meshes[static_cast<size_t>(node.mesh)];
    // Only a mesh with neither bones nor blend shapes can do with the plain renderer.
    if (node.skin < 0 && !HasShapes(mesh)) {
      return {{{"type", "MeshFilter"}, {"mesh", key}}, {{"type", "MeshRenderer"}, {"materials", materials}}};
    }
    Json renderer = {{"type", "SkinnedMeshRenderer"}, {"mesh", key}, {"materials", materials}};
    if (node.skin >= 0) {
      // The vertices name their bones by position in this list, so the order of the joints has to
      // stay. A joint with the path "body/tail" in the model "cat" becomes "#cat/body/tail".
      for (const int joint : ModelNumbers::At(_model.skins, node.skin).joints) {
        renderer["bones"].push_back("#" + _root + "/" + ModelNumbers::At(_paths, joint));
      }
    }
    // The node's own weights go before those of the mesh. A weight of 0.25 becomes 25.
    for (const double weight : node.weights.empty() ? mesh.weights : node.weights) {
      renderer["blendShapeWeights"].push_back(weight * kWholeShape);
    }
    return Json::array({renderer});
  }
  static bool HasShapes(const tinygltf::Mesh& mesh) {
    // The first part speaks for all, since glTF wants the same number of targets in each part of a
    // mesh.
    return !mesh.primitives.empty() && !mesh.primitives[0].targets.empty();
  }

  /// What makes one clip: an animation, or several without a name that move different things. Some programs write one for
  /// each joint.
  struct ClipParts {
    std::vector<const tinygltf::Animation*> animations;
    std::set<std::pair<int, std::string>> moves;
  };
  std::vector<ClipParts> FindClips() const {
    std::vector<ClipParts> clips;
    for (const tinygltf::Animation& animation : _model.animations) {
      std::set<std::pair<int, std::string>> moves;
      for (const auto& channel : animation.channels) moves.emplace(channel.target_node, channel.target_path);
      // Takes the first clip that fits. If three unnamed animations turn node 1, node 2 and node 1
      // again, the first two share a clip, and the third starts another because its move is taken.
      // A named animation stays alone. The list of a clip is never empty here, as each gets its
      // first animation right after it is inserted.
      auto clip = std::ranges::find_if(clips, [&](const ClipParts& other) {
        return animation.name.empty() && other.animations[0]->name.empty() &&
               std::ranges::none_of(moves, [&](const auto& move) { return other.moves.contains(move); });
      });
      if (clip == clips.end()) clip = clips.insert(clip, ClipParts());
      clip->animations.push_back(&animation);
      clip->moves.merge(moves);
    }
    return clips;
  }

  bool AddClips() {
    Names names;
    Json states = Json::array();
    for (const ClipParts& parts : FindClips()) {
      const tinygltf::Animation& first = *parts.animations[0];
      const std::string name = names.Take(first.name, "clip");
      // The length is filled in below, once the curves are known; AddCurves appends to the list
      // made here.
      Json clip = {{"type", "AnimationClip"}, {"name", name}, {"length", 0}, {"loop", true}, {"curves", Json::array()}};
      // A clip loops unless the extras of its first animation hold a bool that says otherwise,
      // such as {"loop": false}.
      if (first.extras.IsObject() && first.extras.Has("loop") && first.extras.Get("loop").IsBool()) {
        clip["loop"] = first.extras.Get("loop").Get<bool>();
      }
      double length = 0;
      for (const tinygltf::Animation* animation : parts.animations) {
        for (const tinygltf::AnimationChannel& channel : animation->channels) {
          // A channel without a node has the index -1 and is skipped. The clip is as long as its
          // longest channel.
          if (channel.target_node >= 0) length = std::max(length, AddCurves(*animation, channel, clip["curves"]));
        }
      }
      clip["length"] = length;
      const std::string key = _key + "/clips/" + name + ".asset";
      Add(key, clip);
      states.push_back({{"name", name}, {"clip", key}});
    }
    // Make then leaves out the Animator, whose controller wouldn't exist.
    if (states.empty()) return false;
    Add(_key + "/animator.asset",
        {{"type", "AnimatorController"}, {"layers", {{{"name", "Base"}, {"states", states}}}}});
    return true;
  }

  /// The number with as many digits as can be seen in a movement. Most of a model's size is its animations.
  static double Short(double number) { return std::stod(fmt::format("{:.6g}", number)); }

  /// Adds one curve for each number that the channel moves, and gives the time of its last key.
  double AddCurves(const tinygltf::Animation& animation, const tinygltf::AnimationChannel& channel,
                   Json& curves) const {
    const tinygltf::Node& node = ModelNumbers::At(_model.nodes, channel.target_node);
    const std::string& path = ModelNumbers::At(_paths, channel.target_node);
    const tinygltf::AnimationSampler& sampler = ModelNumbers::At(animation.samplers, channel.sampler);
    const std::vector<double> times = _numbers.Read(sampler.input, 1);
    if (times.empty() || path.empty()) return 0;  // the node isn't in the scene

    struct Target {
      const char* component;
      const char* property;
      std::vector<std::string> parts;
      std::vector<double> factors;
    };
    // Each part is the end of a property's name, and the factor beside it turns the stored number
    // into the engine's, by mirroring or by the range of the weights.
    Target target;
    size_t parts = 3;
    if (channel.target_path == "translation") target = {"Transform", "localPosition.", {"x", "y", "z"}, {-1, 1, 1}};
    else if (channel.target_path == "scale") target = {"Transform", "localScale.", {"x", "y", "z"}, {1, 1, 1}};
    else if (channel.target_path == "rotation") {
      target = {"Transform", "localRotation.", {"x", "y", "z", "w"}, {1, -1, -1, 1}};
      parts = 4;
    } else if (channel.target_path == "weights" && node.mesh >= 0) {
      target = {"SkinnedMeshRenderer", "blendShapeWeights.", {}, {}};
      const tinygltf::Mesh& mesh = ModelNumbers::At(_model.meshes, node.mesh);
      for (size_t i = 0; HasShapes(mesh) && i < mesh.primitives[0].targets.size(); ++i) {
        target.parts.push_back(std::to_string(i));
        target.factors.push_back(kWholeShape);
      }
      // The weights are stored as single numbers, all shapes of one key in a row, so they are read
      // one by one while count is the number of shapes.
      parts = 1;
    } else {
      return 0;
    }

    std::vector<double> values = _numbers.Read(sampler.output, parts);
    const size_t count = target.parts.size();
    const bool isCubic = sampler.interpolation == "CUBICSPLINE";
    const size_t each = isCubic ? 3 : 1;  // slope before, value, slope after
    // A cubic rotation with 5 keys needs 5 * 3 * 4 = 60 numbers. The check also guards the
    // remainder below: if there are no shapes, count is 0, and only an empty list gets past.
    if (values.size() != times.size() * each * count) throw FormatException("An animation lacks values.");
    for (size_t i = 0; i < values.size(); ++i) values[i] *= target.factors[i % count];
    // Cubic values are left alone, since slopes stand between their rotations, and the comparison
    // with the four numbers before would mix the two.
    if (parts == 4 && !isCubic) TakeShortWays(values);

    for (size_t part = 0; part < count; ++part) {
      // Finds a number in the flat list. For part 3 of the value (1) at key 2 of a cubic rotation
      // that is (2 * 3 + 1) * 4 + 3 = 31.
      auto value = [&](size_t key, size_t which) { return values[(key * each + which) * count + part]; };
      Json keys = Json::array();
      for (size_t i = 0; i < times.size(); ++i) {
        const double now = value(i, isCubic ? 1 : 0);
        const double time = Short(times[i]);
        if (isCubic) {
          // The value moves to the front here: a key is its time, its value and the slopes before
          // and after.
          keys.push_back({time, Short(now), Short(value(i, 0)), Short(value(i, 2))});
        } else if (sampler.interpolation == "STEP") {
          // The old value is repeated at the time of the change, so that the curve jumps instead
          // of sloping. Values 0 and 1 at the times 0 and 2 give the keys (0, 0), (2, 0) and (2,
          // 1).
          if (i > 0) keys.push_back({time, Short(value(i - 1, 0))});
          keys.push_back({time, Short(now)});
        } else {
          auto slope = [&](size_t from) {
            const double length = times[from + 1] - times[from];
            // Two keys at the same time would divide by zero, so their slope is 0.
            return length > 0 ? Short((value(from + 1, 0) - value(from, 0)) / length) : 0;
          };
          const bool isFirst = i == 0, isLast = i + 1 == times.size();
          // The slopes are compared after rounding, so tiny differences don't keep a key. With
          // values 0, 1, 2, 2 at the times 0 to 3 the slopes are 1, 1 and 0: the key at 1 goes,
          // and the one at 2 stays.
          if (!isFirst && !isLast && slope(i - 1) == slope(i)) continue;  // the line through it needs no key
          keys.push_back({time, Short(now), isFirst ? 0 : slope(i - 1), isLast ? 0 : slope(i)});
        }
      }
      const auto isSame = [&](const Json& key) { return key[1] == keys[0][1]; };
      // A number that doesn't change needs only its first key. Cubic curves are excepted, as their
      // slopes can bend them between equal values.
      if (!isCubic && std::ranges::all_of(keys, isSame)) keys = {{keys[0][0], keys[0][1]}};
      curves.push_back({{"path", path},
                        {"component", target.component},
                        {"property", target.property + target.parts[part]},
                        {"curve", {{"keys", keys}}}});
    }
    return times.back();
  }

  /// Each rotation can be written in two ways. This takes the one that is nearer to the rotation before it.
  static void TakeShortWays(std::vector<double>& rotations) {
    for (size_t i = 4; i + 3 < rotations.size(); i += 4) {
      double product = 0;
      for (size_t part = 0; part < 4; ++part) product += rotations[i + part] * rotations[i + part - 4];
      // Turning all four signs leaves the rotation as it is. After (0, 0, 0, 1) the rotation (0,
      // 0, 0, -1) has the product -1 and becomes (0, 0, 0, 1). Otherwise the four curves, which
      // are interpolated separately, would pass through zero. Each rotation is compared with the
      // one before as already corrected, so the order matters.
      for (size_t part = 0; part < 4 && product < 0; ++part) rotations[i + part] = -rotations[i + part];
    }
  }

  static constexpr double kWholeShape = 100;  // the weight at which a blend shape shows as it was made

  const tinygltf::Model& _model;
  const std::string& _place;
  const std::string _key;
  const std::vector<std::string>& _meshes;
  // Is built from _model and so has to be declared after it.
  ModelNumbers _numbers{_model};
  std::vector<std::string> _paths;  // of the nodes; empty for those outside the scene
  // Keys by the index of the model's images and materials; a picture's key is empty if no material
  // shows it.
  std::vector<std::string> _pictures, _materials;
  std::string _plain;  // the material of parts that have none
  std::string _root;
  Files _files;
};

}  // namespace

Files MakeFigure(const tinygltf::Model& model, const std::string& place, const std::vector<std::string>& meshes) {
  return FigureMaker(model, place, meshes).Make();
}

}  // namespace Packer
