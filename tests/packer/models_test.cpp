/*
 * Builds a small glTF model as text with its binary buffer inside, passes it to Packer::ReadModel
 * and examines the files that come back under their names. Write fills the marks of kModel, swaps
 * further snippets that a test hands it and saves the result in the fixture's temporary folder.
 * The second argument of ReadModel gives the place of the results, so "toys/face" yields
 * "toys/face.mesh". Two tests go past the reader: one plays and draws the packed model in the
 * engine, the other cuts a mesh file short at each length.
 */
#include "packer/models.h"

#include <gmock/gmock.h>

#include "engine/animator/animator.h"
#include "engine/content/asset_archive.h"
#include "engine/content/stored_document.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"
#include "engine/files/base64.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/gpu/mesh_file.h"
#include "engine/scene/frame.h"
#include "support/pixels.h"

namespace Engine {
namespace {

using testing::ElementsAre;

/// Two triangles that an artist sees from the front, skinned to one bone, with a smile. The bone moves up and turns.
constexpr std::string_view kModel = R"({"asset": {"version": "2.0"},
  "buffers": [{"byteLength": %LENGTH%, "uri": "data:application/octet-stream;base64,%DATA%"}],
  "bufferViews": [{"buffer": 0, "byteLength": 48}, {"buffer": 0, "byteOffset": 48, "byteLength": 12},
                  {"buffer": 0, "byteOffset": 60, "byteLength": 16}, {"buffer": 0, "byteOffset": 76, "byteLength": 16},
                  {"buffer": 0, "byteOffset": 92, "byteLength": 72}, {"buffer": 0, "byteOffset": 164, "byteLength": %PICTURE%}],
  "accessors": [
    {"bufferView": 0, "componentType": 5126, "count": %COUNT%, "type": "VEC3"},
    {"bufferView": 1, "componentType": 5123, "count": 6, "type": "SCALAR"},
    {"bufferView": 2, "componentType": 5121, "count": 4, "type": "VEC4"},
    {"bufferView": 3, "componentType": 5121, "normalized": true, "count": 4, "type": "VEC4"},
    {"componentType": 5126, "count": 4, "type": "VEC3", "sparse": {"count": 1,
      "indices": {"bufferView": 1, "byteOffset": 4, "componentType": 5123}, "values": {"bufferView": 0, "byteOffset": 12}}},
    {"bufferView": 4, "componentType": 5126, "count": 2, "type": "SCALAR"},
    {"bufferView": 4, "byteOffset": 8, "componentType": 5126, "count": 2, "type": "VEC3"},
    {"bufferView": 4, "byteOffset": 32, "componentType": 5126, "count": 2, "type": "VEC4"},
    {"bufferView": 4, "byteOffset": 64, "componentType": 5126, "count": 2, "type": "SCALAR"}],
  "materials": [{"name": "Skin", "pbrMetallicRoughness": {
    "baseColorFactor": [1, 0, 1, 1], "baseColorTexture": {"index": 0}},
                 "extensions": {"KHR_materials_unlit": {}}}],
  "textures": [{"source": 0}], "images": [{"bufferView": 5, "mimeType": "image/png"}],
  "meshes": [{"name": "Face", "extras": {"targetNames": ["smile"]}, "primitives": [{
    "attributes": {"POSITION": 0, "JOINTS_0": 2, "WEIGHTS_0": 3}, "indices": 1, "material": 0, "targets": [{"POSITION": 4}]}]}],
  "skins": [{"joints": [0]}],
  "nodes": [{"name": "Neck", "translation": [1, 2, 3]}, {"name": "Neck", "mesh": 0, "skin": 0}],
  "scenes": [{"nodes": [0, 1]}],
  "animations": [{"name": "Nod", "samplers": [{"input": 5, "output": 6}, {"input": 5, "output": 7},
                                              {"input": 5, "output": 8, "interpolation": "STEP"}], "channels": [
    {"sampler": 0, "target": {"node": 0, "path": "translation"}},
    {"sampler": 1, "target": {"node": 0, "path": "rotation"}},
    {"sampler": 2, "target": {"node": 1, "path": "weights"}}]}]})";

// The bytes that Write joins have to match the bufferViews of kModel: 48 of positions, 12 of
// indices, 16 of joints, 16 of weights, 72 of motion, and the picture from byte 164 on. If one
// part grows, the offsets of those behind it must change too.
class Models : public testing::Test {
 protected:
  /// Writes the model with other text in some places.
  std::string Write(const std::string& count, const std::vector<std::pair<std::string, std::string>>& changes = {}) {
    // Four corners of a unit square. The smile borrows from here as well: its sparse value begins
    // at byte 12, which is the second corner (1, 0, 0), and its sparse index at byte 4 of the
    // indices, which is 2. So the smile moves the third vertex by (1, 0, 0).
    const float positions[] = {0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0};
    const uint16_t indices[] = {0, 1, 2, 0, 2, 3};
    uint8_t shares[16] = {};
    // Each vertex has four weights of one byte, and just the first is set. The accessor is
    // normalized, so 255 is read as 1.
    for (size_t vertex = 0; vertex < 4; ++vertex) shares[vertex * 4] = 255;
    std::string bytes(reinterpret_cast<const char*>(positions), sizeof positions);
    bytes.append(reinterpret_cast<const char*>(indices), sizeof indices);
    // The sixteen zero bytes are the joints, four for each vertex. They name joint 0, the single
    // one of the skin.
    bytes.append(16, '\0').append(reinterpret_cast<const char*>(shares), sizeof shares);
    constexpr float kHalf = 0.70710678f;  // a quarter turn about y, seen from the artist's side
    // The four accessors on view 4 cut this up: the times 0 and 2 s, then the places (1, 2, 3) and
    // (1, 4, 3) from byte 8, two rotations from byte 32, and the smile's weights 0 and 1 from byte
    // 64.
    const float motion[] = {0, 2, 1, 2, 3, 1, 4, 3, 0, 0, 0, 1, 0, kHalf, 0, kHalf, 0, 1};
    bytes.append(reinterpret_cast<const char*>(motion), sizeof motion);
    const Bytes picture = PictureOf({1, 1, 0, 1})->ToPng();
    // The picture comes last because the length of a PNG isn't fixed here. Its view starts at 164
    // whatever the length, and %PICTURE% tells where it ends.
    bytes.append(ViewOf(picture));
    std::string model(kModel);
    std::vector<std::pair<std::string, std::string>> all{
        {"%LENGTH%", std::to_string(bytes.size())},
        {"%DATA%", Base64::Encode(BytesOf(bytes).Span()).String()},
        {"%PICTURE%", std::to_string(picture.Length())},
        {"%COUNT%", count}};
    // The caller's changes come after the four marks, so a snippet to be replaced has to match the
    // text with the marks already filled in, and may also match what an earlier change put there.
    all.insert(all.end(), changes.begin(), changes.end());
    // Each pair replaces the first place where its text stands and no other. A text that doesn't
    // occur makes find return npos and replace throw std::out_of_range, so a test can't go on with
    // a model it failed to change.
    for (const auto& [mark, text] : all) model.replace(model.find(mark), mark.size(), text);
    // Calls within one test write to the same path, so a model has to be read before the next one
    // is written.
    Files::WriteAll(folder / "face.gltf", BytesOf(model));
    return (folder / "face.gltf").String();
  }
  TemporaryFolder folder;
};

TEST_F(Models, BecomeMeshesOfTheEngine) {
  const Packer::Files meshes = Packer::ReadModel(Write("4"), "toys/face");
  const auto face = MeshFile::Read(meshes.at("toys/face.mesh").Span());
  // The engine's x axis runs the other way than glTF's, so (1, 0, 0) in the file becomes (-1, 0,
  // 0).
  EXPECT_EQ(face->Vertices()[1], (Vector3{-1, 0, 0}));
  // The model brings no normals, so they are worked out from the triangles. Mirroring x turns the
  // winding round, and unless the corners are put in the opposite order to make up for it, this
  // would be (0, 0, -1).
  EXPECT_EQ(face->Normals()[2], (Vector3{0, 0, 1})) << "its front still looks along z";
  // Four vertices with four shares each would make sixteen; the shares of zero aren't kept, which
  // leaves one for each vertex.
  EXPECT_EQ(face->BoneWeights().Length(), 4u);
  EXPECT_EQ(face->BoneWeights()[3].weight, 1);
  ASSERT_EQ(face->FindBlendShape("smile"), 0);
  const Array<Vector3> smile(4);
  face->ReadBlendShape(0, 0, smile, nullptr, nullptr);
  EXPECT_EQ(smile[2], (Vector3{-1, 0, 0})) << "only the third vertex moves";
  EXPECT_EQ(smile[1], (Vector3{}));
}

TEST_F(Models, BecomeTemplatesThatMoveAndCanBeSeen) {
  const std::string path = (folder / "toys.zip").String();
  Files::WriteAll(path, Packer::MakeArchive(Packer::ReadModel(Write("4"), "toys/face"), false).Span());
  const auto archive = std::make_shared<AssetArchive>(std::make_shared<ZipReader>(path));
  // Meshes and pictures are binary. What else the reader made is text in the engine's own formats
  // and is checked like a document that an author wrote, with the line of each mistake in the
  // failure.
  for (const Text& key : archive->Files()) {
    if (key.View().ends_with(".mesh") || key.View().ends_with(".png")) continue;
    const Bytes content = archive->Read(key).content;
    for (const auto& mistake : StoredDocument(ViewOf(content), key).Check()) {
      ADD_FAILURE() << key.View() << ":" << mistake.line << ": " << mistake.message.View();
    }
  }

  Screen::SetSize(32, 32);
  Scene::SetActive(Scene::Create("test"));
  const auto stored =
      AssetLoad(archive, "toys/face", TypeOf<SceneObject>()).Finish().As<std::shared_ptr<SceneObject>>();
  const Ref<SceneObject> face = stored->Copy();
  // Both nodes of the model are called Neck. The second one, which carries the mesh, gets a number
  // so that it can be found beside the first.
  const Ref<SceneObject> neck = face->FindChild("Neck"), skin = face->FindChild("Neck 2");
  Frame::Step(0);
  EXPECT_EQ(neck->GetTransform()->Position(), (Vector3{-1, 2, 3}));
  // The clip lasts 2 s, so this is its middle. The bone's y goes from 2 to 4 and is 3 here. The
  // turn goes from 0 to 90 degrees, which makes 45, and the mirrored x axis makes that -45, or
  // 315. The smile's weight is a STEP curve and stays 0 until the second key.
  Frame::Step(1);
  EXPECT_TRUE(Vector3::IsSame(neck->GetTransform()->Position(), {-1, 3, 3}));
  EXPECT_NEAR(neck->GetTransform()->EulerAngles().y, 315, 0.01f) << "halfway, and the other way round";
  EXPECT_EQ(skin->GetComponent<SkinnedMeshRenderer>()->GetBlendShapeWeight(0), 0);
  EXPECT_EQ(skin->GetComponent<SkinnedMeshRenderer>()->SharedMaterial()->MainTexture()->Wrap(), WrapMode::Repeat);
  Frame::Step(0.999f);
  const Ref<Animator> animator = face->GetComponent<Animator>();
  EXPECT_EQ(animator->Controller()->Clips()[0]->Name(), "Nod");
  // The pose at the start is wanted for the picture: the clip begins anew and, at speed 0, stays
  // there while frames go on.
  animator->speed = 0;
  animator->Play("Nod");

  // The bone carries the face to (-1, 2, 3), where it is seen from the front.
  const Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  // The camera looks along -z, so its right is the world's -x. Half its height is 2 units, which
  // makes 32 pixels show 4 units, or 8 pixels a unit, with (-1, 2) in the middle at pixel 16.
  camera->GetTransform()->SetPosition({-1, 2, 10});
  camera->GetTransform()->SetEulerAngles({0, 180, 0});
  camera->orthographic = true;
  camera->orthographicSize = 2;
  camera->background = {0, 0, 0, 1};
  Frame::Step(0);
  // Pixel 20 lies 4 pixels, or half a unit, to the right, at x = -1.5, within the face, which
  // reaches from -1 to -2. Pixel 12 is at x = -0.5 and shows the background. Yellow (1, 1, 0)
  // times the material's (1, 0, 1) leaves red.
  EXPECT_EQ(PixelOf(nullptr, 20, 18), (Color32{255, 0, 0, 255})) << "yellow skin in a purple colour";
  EXPECT_EQ(PixelOf(nullptr, 12, 18), (Color32{0, 0, 0, 255}));
}

TEST_F(Models, SayHowTheirPicturesLie) {
  // The new accessors get the numbers 9 and 10 because kModel has nine. The material asks for
  // texCoord 1, which is accessor 9; TEXCOORD_0 has other values, so taking the wrong set would
  // show.
  const auto files = Packer::ReadModel(
      Write("4", {{R"("accessors": [)", R"("samplers": [{"magFilter": 9728, "wrapS": 33071}], "accessors": [)"},
                  {R"(  {"bufferView": 4, "byteOffset": 64, "componentType": 5126, "count": 2, "type": "SCALAR"}])",
                   R"({"bufferView": 4, "byteOffset": 64, "componentType": 5126, "count": 2, "type": "SCALAR"},
                      {"bufferView": 0, "componentType": 5126, "count": 4, "type": "VEC2"},
                      {"bufferView": 0, "byteOffset": 16, "componentType": 5126, "count": 4, "type": "VEC2"}])"},
                  {R"("POSITION": 0, )", R"("POSITION": 0, "TEXCOORD_0": 10, "TEXCOORD_1": 9, )"},
                  {R"("baseColorTexture": {"index": 0)",
                   R"("baseColorTexture": {"index": 0, "texCoord": 1, "extensions": {"KHR_texture_transform":
                      {"offset": [0.5, 0], "scale": [2, 4], "rotation": 1.5707963}})"},
                  {R"("textures": [{"source": 0)", R"("textures": [{"source": 0, "sampler": 0)"},
                  {R"("images": [{"bufferView": 5, "mimeType": "image/png"}])", R"("images": [{"uri": "skin.png"}])"}}),
      "toys/face");
  const Vector2 place = MeshFile::Read(files.at("toys/face.mesh").Span())->Uv()[1];  // (0, 1) in the file
  // Scaling (0, 1) by (2, 4) gives (0, 4), the quarter turn makes that (4, 0), and the offset
  // makes it (4.5, 0). Turning v upside down then gives 1 - 0 = 1.
  EXPECT_NEAR(place.x, 4.5f, 1e-5f);
  EXPECT_NEAR(place.y, 1, 1e-5f) << "pictures begin at the bottom";
  EXPECT_EQ(ViewOf(files.at("toys/skin.png.settings")), R"({"wrap":"Clamp","filter":"Point"})");
}

TEST_F(Models, FindThePicturesBesideThem) {
  // The address is decoded and taken from the model's folder. A file in languages/en is named with
  // the prefix en_, while ../../ leads out of that folder again and the prefix goes. No picture
  // exists here: the reader's settings for it are enough to show the name.
  for (const auto& [place, uri, picture] :
       {std::tuple("toys/face", "my%20skin.png", "toys/my skin.png"),
        {"languages/en/face", "my%20skin.png", "en_my skin.png"},
        {"languages/en/face", "../../toys/skin.png", "toys/skin.png"}}) {
    const std::string image = fmt::format(R"("images": [{{"uri": "{}"}}])", uri);
    const auto files =
        Packer::ReadModel(Write("4", {{R"("images": [{"bufferView": 5, "mimeType": "image/png"}])", image}}), place);
    EXPECT_TRUE(files.contains(fmt::format("{}.settings", picture))) << place << " " << uri;
  }
}

TEST_F(Models, LeaveOutPicturesThatNoMaterialShows) {
  // Both pictures are called skin. The texture offers the WebP one through an extension and the
  // PNG as its plain source. The one that isn't used takes no name, so the PNG is skin.png and not
  // skin 2.png.
  const auto files = Packer::ReadModel(
      Write("4", {{R"("images": [{"bufferView": 5, "mimeType": "image/png"}])",
                   R"("images": [{"bufferView": 5, "mimeType": "image/webp", "name": "skin"},
                                 {"bufferView": 5, "mimeType": "image/png", "name": "skin"}])"},
                  {R"("textures": [{"source": 0)",
                   R"("textures": [{"source": 1, "extensions": {"EXT_texture_webp": {"source": 0}})"}}),
      "face");
  EXPECT_TRUE(files.contains("face/pictures/skin.png"));
  EXPECT_FALSE(files.contains("face/pictures/skin 2.png"));
}

TEST_F(Models, GiveThingsOfOneNameNumbers) {
  // The second mesh repeats the name Face. The two animations in front of Nod have no name; one
  // moves the bone and the other turns it, and both end up in one file, clip.asset.
  const auto files = Packer::ReadModel(
      Write("4", {{R"("targets": [{"POSITION": 4}]}]}],)", R"("targets": [{"POSITION": 4}]}]},
                   {"name": "Face", "primitives": [{"attributes": {"POSITION": 0}}]}],)"},
                  {R"("animations": [)", R"("animations": [
                   {"samplers": [{"input": 5, "output": 6}],
                    "channels": [{"sampler": 0, "target": {"node": 0, "path": "translation"}}]},
                   {"samplers": [{"input": 5, "output": 7}],
                    "channels": [{"sampler": 0, "target": {"node": 0, "path": "rotation"}}]},)"}}),
      "face");
  EXPECT_TRUE(files.contains("face/Face.mesh"));
  EXPECT_TRUE(files.contains("face/Face 2.mesh"));
  const std::string_view clip = ViewOf(files.at("face/clips/clip.asset"));
  EXPECT_THAT(clip, testing::HasSubstr("localPosition.x"));
  EXPECT_THAT(clip, testing::HasSubstr("localRotation.w")) << "what has no name and moves other things plays with it";
}

TEST_F(Models, SayWhatTheyNeed) {
  const std::string asset = R"("asset": {"version": "2.0"})";
  for (const auto& [text, reason] :
       {std::pair(R"("extensionsRequired": ["KHR_draco_mesh_compression"], "asset": {"version": "2.0"})",
                  "It needs KHR_draco_mesh_compression, which can't be read. Export it without that."),
        {R"("asset": {"version": "1.0"})", "It is a glTF 1.0 file, and only glTF 2.0 can be read."}}) {
    // Reading has to throw. If it returns, the line behind it reports the text that was accepted
    // by mistake.
    try {
      Packer::ReadModel(Write("4", {{asset, text}}), "face");
      ADD_FAILURE() << text;
    } catch (const FormatException& error) {
      EXPECT_EQ(error.Message(), reason);
    }
  }
}

TEST_F(Models, ThatClaimMoreThanTheyHoldAreRefused) {
  // View 0 holds 48 bytes, or 4 places of 12 bytes. 5 is one too many. 4000000000 times 12 doesn't
  // fit into 32 bits, and the largest 64-bit number times 12 wraps round even in 64. A check that
  // multiplies without care for this could let them pass.
  for (const char* count : {"5", "4000000000", "18446744073709551615", "-1"}) {
    EXPECT_THROW(Packer::ReadModel(Write(count), "face"), FormatException) << count;
  }
}

TEST_F(Models, AMeshFileIsWholeOrAnError) {
  const Bytes whole = Packer::ReadModel(Write("4"), "toys/face").at("toys/face.mesh");
  EXPECT_EQ(ViewOf(MeshFile::Write(*MeshFile::Read(whole.Span()))), ViewOf(whole));
  // Each beginning of the file is tried, from no bytes to all but the last, so no place is left
  // where the reader could run past the end or take a part for the whole.
  for (size_t length = 0; length < whole.Length(); ++length) {
    EXPECT_THROW(MeshFile::Read(whole.Span().first(length)), FormatException) << length;
  }
}

}  // namespace
}  // namespace Engine
