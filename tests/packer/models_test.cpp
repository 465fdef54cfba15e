#include "packer/models.h"

#include <gmock/gmock.h>

#include "engine/files/base64.h"
#include "engine/files/files.h"
#include "engine/gpu/mesh_file.h"
#include "support/temporary_folder.h"

namespace Engine {
namespace {

using testing::ElementsAre;

/// Two triangles that an artist sees from the front, skinned to one bone, with a smile.
constexpr std::string_view kModel = R"({"asset": {"version": "2.0"},
  "buffers": [{"byteLength": %LENGTH%, "uri": "data:application/octet-stream;base64,%DATA%"}],
  "bufferViews": [{"buffer": 0, "byteLength": 48}, {"buffer": 0, "byteOffset": 48, "byteLength": 12},
                  {"buffer": 0, "byteOffset": 60, "byteLength": 16}, {"buffer": 0, "byteOffset": 76, "byteLength": 16}],
  "accessors": [
    {"bufferView": 0, "componentType": 5126, "count": %COUNT%, "type": "VEC3"},
    {"bufferView": 1, "componentType": 5123, "count": 6, "type": "SCALAR"},
    {"bufferView": 2, "componentType": 5121, "count": 4, "type": "VEC4"},
    {"bufferView": 3, "componentType": 5121, "normalized": true, "count": 4, "type": "VEC4"},
    {"componentType": 5126, "count": 4, "type": "VEC3", "sparse": {"count": 1,
      "indices": {"bufferView": 1, "byteOffset": 4, "componentType": 5123}, "values": {"bufferView": 0, "byteOffset": 12}}}],
  "meshes": [{"name": "Face", "extras": {"targetNames": ["smile"]}, "primitives": [{
    "attributes": {"POSITION": 0, "JOINTS_0": 2, "WEIGHTS_0": 3}, "indices": 1, "targets": [{"POSITION": 4}]}]}],
  "skins": [{"joints": [0]}], "nodes": [{"mesh": 0, "skin": 0}]})";

class Models : public testing::Test {
 protected:
  std::string Write(const std::string& count) {
    const float positions[] = {0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0};
    const uint16_t indices[] = {0, 1, 2, 0, 2, 3};
    uint8_t shares[16] = {};
    for (size_t vertex = 0; vertex < 4; ++vertex) shares[vertex * 4] = 255;
    std::string bytes(reinterpret_cast<const char*>(positions), sizeof positions);
    bytes.append(reinterpret_cast<const char*>(indices), sizeof indices);
    bytes.append(16, '\0').append(reinterpret_cast<const char*>(shares), sizeof shares);
    std::string model(kModel);
    for (const auto& [mark, text] : {std::pair<std::string, std::string>{"%LENGTH%", std::to_string(bytes.size())},
                                     {"%DATA%", Base64::Encode(BytesOf(bytes).Span()).String()},
                                     {"%COUNT%", count}}) {
      model.replace(model.find(mark), mark.size(), text);
    }
    Files::WriteAll(folder / "face.gltf", BytesOf(model));
    return (folder / "face.gltf").String();
  }
  TemporaryFolder folder;
};

TEST_F(Models, BecomeMeshesOfTheEngine) {
  const Packer::Files meshes = Packer::ReadModel(Write("4"));
  ASSERT_EQ(meshes.size(), 1u);
  const auto face = MeshFile::Read(meshes.at("Face").Span());
  EXPECT_EQ(face->Vertices()[1], (Vector3{-1, 0, 0}));
  EXPECT_EQ(face->Normals()[2], (Vector3{0, 0, 1})) << "its front still looks along z";
  EXPECT_EQ(face->BoneWeights().Length(), 4u);
  EXPECT_EQ(face->BoneWeights()[3].weight, 1);
  ASSERT_EQ(face->FindBlendShape("smile"), 0);
  const Array<Vector3> smile(4);
  face->ReadBlendShape(0, 0, smile, nullptr, nullptr);
  EXPECT_EQ(smile[2], (Vector3{-1, 0, 0})) << "only the third vertex moves";
  EXPECT_EQ(smile[1], (Vector3{}));
}

TEST_F(Models, ThatClaimMoreThanTheyHoldAreRefused) {
  for (const char* count : {"5", "4000000000", "18446744073709551615", "-1"}) {
    EXPECT_THROW(Packer::ReadModel(Write(count)), FormatException) << count;
  }
}

TEST_F(Models, AMeshFileIsWholeOrAnError) {
  const Bytes whole = Packer::ReadModel(Write("4")).at("Face");
  EXPECT_EQ(ViewOf(MeshFile::Write(*MeshFile::Read(whole.Span()))), ViewOf(whole));
  for (size_t length = 0; length < whole.Length(); ++length) {
    EXPECT_THROW(MeshFile::Read(whole.Span().first(length)), FormatException) << length;
  }
}

}  // namespace
}  // namespace Engine
