/*
 * Exercises the helpers that the renderer is built on, from device capabilities and render targets
 * to buffers, pools, persistence and projection matrices. Tests that create GPU buffers, run
 * command buffers or blit use the Memory fixture, which adds nothing to Engine::World but its
 * name. The buffer tests follow data along its whole path: written on the CPU side, uploaded, then
 * seen by a shader or read back. What goes through a command buffer takes effect only when that is
 * run, so the order of the calls matters there.
 */
#include <sstream>

#include "engine/files/io_exception.h"
#include "engine/scene/world.h"
#include "host/render/foundation/native_utils.h"
#include "host/render/foundation/persistent.h"
#include "host/render/foundation/pools.h"
#include "host/render/foundation/rendering_matrices.h"
#include "host/render/foundation/shader_tables.h"
#include "support/near.h"
#include "support/pixels.h"

namespace Vesko {
namespace {

using Engine::GraphicsApi;
using Engine::Matrix4x4;
using Engine::PixelFormat;
using Engine::Vector3;
using Engine::Vector4;

TEST(DeviceCapabilities, FollowFromTheDevice) {
  const DeviceCapabilities direct({.api = GraphicsApi::Direct3D12}, 8);
  EXPECT_TRUE(direct.IsDirectX && direct.SupportedBatchRenderGroup);
  Engine::GpuInfo tablet{.api = GraphicsApi::OpenGLES3, .hasShadowMaps = false, .defaultHdr = PixelFormat::RGBA8};
  tablet.formats[static_cast<size_t>(PixelFormat::RGBA16Float)].canBeDrawnInto = false;
  const DeviceCapabilities small(tablet, 0);
  EXPECT_EQ(small.SingleRWFormat, PixelFormat::R32Float);
  EXPECT_EQ(small.HDRFormat, PixelFormat::RGBA8);
  // The second argument is the number of processors, and a count of 0 is raised to 1.
  EXPECT_EQ(small.ProcessorCount, 1);
  const DeviceCapabilities metal({.api = GraphicsApi::Metal, .filtersShadowsByPoint = true}, 8);
  EXPECT_EQ(metal.ShadowmapFilterMode, Engine::FilterMode::Point);
  EXPECT_FALSE(GlobalUtils::Device().IsDirectX);
  EXPECT_GE(GlobalUtils::Device().MaxTexelSize, 2048);
}

TEST(RenderTarget, IsNamedByAnIdOrByATexture) {
  EXPECT_EQ(RenderTarget("_ColorAttachment"), VeskoAttachments::ColorAttachment);
  EXPECT_EQ(RenderTarget(-1), RenderTarget::CameraTarget());
  const auto texture = std::make_shared<Engine::RenderTexture>(4, 4);
  // Two targets made from one texture are equal although they are separate objects. Such a target
  // has no id, so ID() throws instead of returning a number that could be taken for another
  // target.
  EXPECT_EQ(RenderTarget(texture), RenderTarget(texture));
  EXPECT_FALSE(RenderTarget(texture) == RenderTarget::Unknown());
  EXPECT_THROW(RenderTarget(texture).ID(), Engine::InvalidOperationException);
  EXPECT_THROW(RenderTarget(std::shared_ptr<Engine::RenderTexture>()), Engine::ArgumentNullException);
}

struct Memory : Engine::World {};

TEST_F(Memory, IsMadeAnewOnlyWhenItsSizeChanges) {
  GpuBufferPtr buffer;
  const auto first = NativeUtils::EnsureBuffer(buffer, 16, 4, Engine::BufferUse::Structured);
  EXPECT_EQ(NativeUtils::EnsureBuffer(buffer, 16, 4, Engine::BufferUse::Structured), first);
  EXPECT_NE(NativeUtils::EnsureBuffer(buffer, 16, 5, Engine::BufferUse::Structured), first);
  // Going from 4 to 5 replaces the buffer and also releases the old one. Whoever has kept the
  // earlier result holds a dead buffer, so it must be taken from EnsureBuffer again after each
  // call.
  EXPECT_FALSE(first->IsValid());

  RenderTexturePtr texture;
  Engine::RenderTextureSettings settings{.width = 8, .height = 8};
  EXPECT_TRUE(NativeUtils::EnsureRenderTexture(texture, settings, Engine::FilterMode::Point, Engine::WrapMode::Clamp));
  settings.samples = 4;  // isn't compared
  // False means that the texture was kept. The filter is applied all the same, so a caller can
  // switch from Point to Bilinear without a new texture.
  EXPECT_FALSE(
      NativeUtils::EnsureRenderTexture(texture, settings, Engine::FilterMode::Bilinear, Engine::WrapMode::Clamp));
  EXPECT_EQ(texture->Filter(), Engine::FilterMode::Bilinear);
  settings.width = 16;
  EXPECT_TRUE(NativeUtils::EnsureRenderTexture(texture, settings, Engine::FilterMode::Point, Engine::WrapMode::Clamp));
}

// The layout must match the std140 block in the shader below: a vec4 at byte 0 and a mat4 at byte
// 16, with no padding between them. A field added here has to be added there in the same place.
struct Wind {
  Vector4 direction;
  Matrix4x4 gusts;
};

TEST_F(Memory, ConstantsReachShaders) {
  const int32_t block = Engine::Shader::PropertyId("WindBlock");
  auto wind = ConstantBuffer<Wind>::Create();
  const ConstantBuffer<Wind> copy = wind;
  // m13 is row 1 of column 3, which GLSL writes as gusts[3][1] because it names the column first.
  // The value is set through the copy but uploaded through the original, so it only arrives if
  // both use the same memory.
  copy.Value().gusts.m13 = 0.25f;
  wind.Value().direction = {1, 0.5f, 0, 1};
  Engine::CommandBuffer commands;
  wind.Upload(commands, block);
  commands.Run();
  const auto material = std::make_shared<Engine::Material>(Engine::Shader::Parse(R"(
shader "Test/Wind"
pass echo cull=off depth-test=always depth-write=off
  vertex fullscreen
  fragment
    layout(std140) uniform WindBlock { vec4 direction; mat4 gusts; };
    out vec4 pixel;
    void main() { pixel = vec4(direction.xy, gusts[3][1], 1.0); }
)"));
  const auto target = std::make_shared<Engine::RenderTexture>(4, 4);
  Engine::Graphics::Blit(nullptr, target, material);
  // The channels are rounded: 0.5 * 255 = 127.5 gives 128, and 0.25 * 255 = 63.75 gives 64.
  EXPECT_EQ(Engine::PixelOf(target, 1, 1), (Engine::Color32{255, 128, 64, 255}));
  wind.Dispose();
  EXPECT_FALSE(copy.IsCreated()) << "copies share the memory";
}

TEST_F(Memory, BuffersComeBack) {
  StructuredBuffer<int32_t> numbers(true, 4);
  numbers[2] = 7;
  numbers.Upload();
  // This empties the CPU side alone. The GPU side still holds the 7, which the next ReadBack
  // fetches.
  numbers.ClearMemory();
  EXPECT_EQ(numbers[2], 0);
  numbers.ReadBack();
  EXPECT_EQ(numbers[2], 7);
  Engine::CommandBuffer commands;
  GraphicsExtension::ClearBufferData(commands, numbers.Buffer());
  bool isDone = false;
  // Recorded after the clearing in the same command buffer, so it reads zeros, and the 7 in memory
  // is overwritten. The callback has run by the time Run returns.
  numbers.ReadBack(commands, [&] { isDone = true; });
  commands.Run();
  EXPECT_TRUE(isDone);
  EXPECT_EQ(numbers[2], 0);
}

TEST(Pools, LendThingsAgain) {
  auto list = ListPool<int32_t>::Get();
  list->assign({1, 2, 3});
  // Only the address is noted, since the list itself is moved back into the pool.
  const auto* same = list.get();
  ListPool<int32_t>::Release(std::move(list));
  EXPECT_EQ(ListPool<int32_t>::Get().get(), same);
  ArrayStack<int32_t> arrays;
  Engine::Array<int32_t> eight(8);
  eight[3] = 5;
  arrays.Release(eight);
  // The length has to fit exactly: the free array of 8 isn't handed out for a request of 4. It
  // waits for a request of 8 and isn't cleared in between.
  EXPECT_EQ(arrays.Get(4).Length(), 4u);
  EXPECT_EQ(arrays.Get(8)[3], 5) << "with what it held";

  std::array<float, 4> floats{};
  // From index 1 the three components fill 1 to 3, the last places there are. From index 2 they
  // would need index 4, so that call throws.
  EXPECT_EQ(CollectionsUtils::Copy(Vector3{1, 2, 3}, floats, 1), 3);
  EXPECT_EQ(floats[3], 3);
  EXPECT_THROW(CollectionsUtils::Copy(Vector3{1, 2, 3}, floats, 2), Engine::IndexOutOfRangeException);
  // x runs fastest: 65 % 4 = 1, 65 / 4 % 4 = 0, and 65 / 16 = 4 is cut to 3. The other way round
  // each 9 is first cut to 3, and 3 + 3 * 4 + 3 * 16 = 63.
  EXPECT_EQ(CodeUtils::IndexMapping(65, {4, 4, 4}), (Engine::Vector3Int{1, 0, 3})) << "only z is limited";
  EXPECT_EQ(CodeUtils::IndexMapping({9, 9, 9}, {4, 4, 4}), 63);
}

TEST(Accessor, AsksAgainAfterAFailure) {
  int32_t asked = 0;
  Accessor<int32_t> volume(
      "volume", 3,
      [&](const Engine::Text&, int32_t standard) {
        if (++asked == 1) throw Engine::InvalidOperationException("not yet");
        return standard + 4;
      },
      [](const Engine::Text&, int32_t) {});
  // A getter that throws leaves nothing behind, so the next call asks again. The 3 + 4 = 7 it then
  // returns is kept, and the third call doesn't reach the getter.
  EXPECT_THROW(volume.Value(), Engine::InvalidOperationException);
  EXPECT_EQ(volume.Value(), 7);
  EXPECT_EQ(volume.Value(), 7);
  EXPECT_EQ(asked, 2);
}

TEST(PersistentData, ValuesComeBackInTheirOrder) {
  std::stringstream stream;
  Persistent::PersistentDataWriter writer(stream);
  writer.Write(1);
  writer.Write(Engine::Quaternion{1, 2, 3, 4});
  // Numbers are stored with the lowest byte first, and 1.0f is 0x3F800000. The length 8 is needed
  // because the literal contains zero bytes, at the first of which the string would otherwise end.
  EXPECT_EQ(stream.str().substr(0, 8), std::string("\1\0\0\0\0\0\x80\x3F", 8));
  Persistent::PersistentDataReader reader(stream);
  EXPECT_EQ(reader.ReadInt(), 1);
  EXPECT_EQ(reader.ReadQuaternion(), (Engine::Quaternion{1, 2, 3, 4}));
  EXPECT_THROW(reader.ReadFloat(), Engine::IOException);
}

TEST(RenderingMatrices, ServeOtherDevices) {
  // Half of 60 degrees has the tangent 0.57735, which is w with its sign turned. x is twice that
  // times the aspect: 2 * 0.57735 * 1920 / 1080 = 2.0528.
  const Vector4 rebuild = RenderingUtils::ComputeRebuildParams(1920, 1080, 1.0471976f, false);
  EXPECT_NEAR(rebuild.x, 2.0528f, 1e-4f);
  EXPECT_NEAR(rebuild.w, -0.57735f, 1e-4f);
  const Matrix4x4 deep = Matrix4x4::Perspective(60, 1, 0.3f, 1000);
  // The first flag turns y over, the second reverses depth, so that the near side lands on 1 and
  // the far side on 0. With near n and far f this makes m22 = n / (f - n) and m23 = n * f / (f -
  // n).
  const Matrix4x4 reversed = RenderingUtils::GetGPUProjectionMatrix(deep, true, true);
  EXPECT_NEAR(reversed.m22, 0.3f / 999.7f, 1e-6f);
  EXPECT_NEAR(reversed.m23, 300 / 999.7f, 1e-4f);
  EXPECT_EQ(reversed.m11, -deep.m11);
  const Matrix4x4 flat = Matrix4x4::Orthographic(-1, 1, -1, 1, 2, 6);
  const Matrix4x4 flatReversed = RenderingUtils::GetGPUProjectionMatrix(flat, false, true);
  EXPECT_NEAR(flatReversed.TransformPoint({0, 0, -2}).z, 1, 1e-6f);
  EXPECT_NEAR(flatReversed.TransformPoint({0, 0, -6}).z, 0, 1e-6f);
  ExpectNear(RenderingUtils::JitteredProjectionMatrix(flat, {0, 0}).TransformPoint({1, 1, -6}), {1, 1, 1});
  // The offset counts in tiles: the middle of the view, 0.5, becomes (0.5 + 1) * 0.5 = 0.75 in x
  // and (0.5 + 0) * 1 = 0.5 in y. Depth is moved from -1..1 to 0..1, so the near side gives 0.
  ExpectNear(RenderingUtils::ConvertVPToAtlasVP(flat, {1, 0}, {0.5f, 1}).TransformPoint({0, 0, -2}), {0.75f, 0.5f, 0});
}

}  // namespace
}  // namespace Vesko
