/*
 * Checks textures, render targets and sprites from the picture file to the drawn pixel. Pictures
 * are encoded in memory, loaded or decoded, drawn with Blit and read back, while HeldMemory::Total
 * is compared with its value at the start of a test to see who still holds pixels. Other tests
 * imitate weaker devices through environment variables and by replacing epoxy's function pointers.
 * Neither is put back by the test, so such changes last as long as the process.
 */
#include "engine/gpu/texture.h"

#include <epoxy/egl.h>
#include <gtest/gtest.h>
#include <png.h>

#include "engine/content/asset_format.h"
#include "engine/gpu/device.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/sprite.h"
#include "engine/scene/frame.h"
#include "support/jpeg_file.h"
#include "support/pixels.h"

namespace Engine {
namespace {

// The first call has no buffer and only finds the size, and the second writes the file. A row
// stride of 0 means tightly packed rows, so pixels must hold width times height entries, the top
// row first.
Bytes Png(uint32_t width, uint32_t height, const std::vector<Color32>& pixels) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = width;
  image.height = height;
  image.format = PNG_FORMAT_RGBA;
  png_alloc_size_t size = 0;
  png_image_write_to_memory(&image, nullptr, &size, 0, pixels.data(), 0, nullptr);
  Bytes file(size);
  png_image_write_to_memory(&image, file.Data(), &size, 0, pixels.data(), 0, nullptr);
  return file;
}

Bytes GreyJpeg(uint32_t width, uint32_t height, uint8_t grey) {
  // Greyscale has one sample for each pixel. Widening to size_t first keeps the product from
  // wrapping at 32 bits.
  return JpegFile(width, height, JCS_GRAYSCALE, std::vector<JSAMPLE>(size_t{width} * height, grey));
}

TEST(Texture, ReadsPngAndJpeg) {
  Texture texture(1, 1);
  EXPECT_EQ(texture.Pixels(), std::vector<Color32>(1));
  const std::vector<Color32> pixels = {{255, 0, 0, 255}, {0, 255, 0, 128}, {0, 0, 255, 0}, {9, 8, 7, 255}};
  ASSERT_TRUE(texture.LoadImage(Png(2, 2, pixels)));
  EXPECT_EQ(texture.Width(), 2);
  // The file's second row, entries 2 and 3, leads in memory. The blue pixel with alpha 0 keeps its
  // colour, so loading must not multiply colours by alpha.
  EXPECT_EQ(texture.Pixels(), std::vector({pixels[2], pixels[3], pixels[0], pixels[1]}))
      << "the lowest row comes first";

  // The second argument gives up the readable copy: the size is still known, but Pixels throws.
  // Loading again without it makes the same texture readable, with 30 * 20 = 600 pixels.
  ASSERT_TRUE(texture.LoadImage(GreyJpeg(30, 20, 77), true));
  EXPECT_EQ(texture.Width(), 30);
  EXPECT_EQ(texture.Height(), 20);
  EXPECT_THROW(texture.Pixels(), InvalidOperationException);
  ASSERT_TRUE(texture.LoadImage(GreyJpeg(30, 20, 77)));
  EXPECT_EQ(texture.Pixels(), std::vector<Color32>(600, Color32{77, 77, 77, 255}));
}

TEST(Texture, FreesItsMemoryWhenItIsDestroyed) {
  const size_t before = HeldMemory::Total();
  const auto texture = std::make_shared<Texture>(64, 64);
  EXPECT_EQ(HeldMemory::Total(), before + 64 * 64 * 4);
  // The shared pointer still holds the object here, so the 16,384 bytes must go with the
  // destruction and not with the last reference.
  DestroyNow(texture.get());
  EXPECT_EQ(HeldMemory::Total(), before);
  EXPECT_THROW(texture->GetPixel(1, 1), InvalidOperationException) << "somebody may still hold it";
}

TEST(Texture, WhatAllGamesShareIsThereAgainAfterOneHasDestroyedIt) {
  DestroyNow(Texture::White().get());
  EXPECT_EQ(Texture::White()->GetPixel(0, 0), (Color{1, 1, 1, 1}));

  // The source is provided once, so the second Find has to make the shader anew from what was
  // registered.
  Shader::Provide("shader \"Test/Shared\"\npass plain");
  DestroyNow(Shader::Find("Test/Shared").get());
  EXPECT_TRUE(Shader::Find("Test/Shared"));

  // A null target means the screen. The second Blit has to work after the screen's own object was
  // destroyed in between.
  Graphics::Blit(PictureOf({1, 0, 0, 1}), nullptr);
  DestroyNow(RenderTexture::Screen().get());
  Graphics::Blit(PictureOf({0, 1, 0, 1}), nullptr);
  EXPECT_EQ(PixelOf(nullptr), kGreen);
}

TEST(RenderTexture, TakesNoPictureFileThatNobodyWouldSee) {
  EXPECT_THROW(RenderTexture(4, 4).LoadImage(Texture(2, 2).ToPng()), InvalidOperationException);
}

TEST(Texture, APictureFileIsInMemoryOnceAndCanStillBeRead) {
  constexpr uint32_t kWidth = 700, kHeight = 900;  // more than one strip
  std::vector<Color32> pixels;
  // The colour spells the index in its lower 24 bits. All 630,000 indices fit, so no two pixels
  // are equal and a misplaced row or strip shows up.
  for (uint32_t i = 0; i < kWidth * kHeight; ++i)
    pixels.push_back({uint8_t(i), uint8_t(i >> 8), uint8_t(i >> 16), 255});
  const size_t before = HeldMemory::Total(), here = pixels.size() * sizeof(Color32);
  const auto texture = Texture::Decode(Png(kWidth, kHeight, pixels), false, Texture::kMostPixels, false);
  EXPECT_EQ(HeldMemory::Total(), before + here);
  EXPECT_FALSE(texture->SendStrip()) << "nothing was drawn yet";

  Gpu::Start();
  // Starts at 1 to count the call that returns false and ends the loop. More than 2 therefore
  // means that at least two calls returned true.
  int strips = 1;
  while (texture->SendStrip()) ++strips;
  EXPECT_GT(strips, 2);
  // Were the pixels still in main memory as well, the total would have grown by twice the
  // picture's size.
  EXPECT_EQ(HeldMemory::Total(), before + here) << "only the device has it";
  EXPECT_TRUE(texture->IsReadable());
  // Row 0 is the lowest, so the file's top row is found at kHeight - 1, and Pixels begins with the
  // file's last row, at entry 899 * 700 = 629,300.
  EXPECT_EQ(ToColor32(texture->GetPixel(5, kHeight - 1)), pixels[5]);
  EXPECT_EQ(texture->Pixels()[0], pixels[(kHeight - 1) * kWidth]);
  EXPECT_EQ(HeldMemory::Total(), before + 2 * here) << "code uses them";
  // Passing true gives up the copy that reading had brought back, so the total falls to one
  // picture and Pixels throws from then on.
  texture->Apply(true);
  EXPECT_EQ(HeldMemory::Total(), before + here);
  EXPECT_THROW(texture->Pixels(), InvalidOperationException);
  DestroyNow(texture.get());
  EXPECT_EQ(HeldMemory::Total(), before);
}

/// From here on, the driver refuses what OpenGL ES 3.1 lets it refuse.
void MakeStrict() {
  setenv("NIMBRA_GPU", "least", 1);
  Gpu::Start();
  // The real function is fetched separately because the replacement below takes over epoxy's
  // pointer and would otherwise call itself. It is static since a lambda without captures, as a
  // plain function pointer needs, can still use it.
  static const auto make = reinterpret_cast<PFNGLTEXSTORAGE2DPROC>(eglGetProcAddress("glTexStorage2D"));
  epoxy_glTexStorage2D = [](GLenum target, GLsizei levels, GLenum format, GLsizei width, GLsizei height) {
    // A larger size is dropped without a word, which leaves the texture without storage, so a
    // caller that ignores the limit draws wrong pixels.
    if (std::max(width, height) <= 2048) make(target, levels, format, width, height);
  };
  static const auto makeSmooth =
      reinterpret_cast<PFNGLTEXSTORAGE2DMULTISAMPLEPROC>(eglGetProcAddress("glTexStorage2DMultisample"));
  epoxy_glTexStorage2DMultisample =
      [](GLenum target, GLsizei samples, GLenum format, GLsizei width, GLsizei height, GLboolean isFixed) {
        if (samples <= 1) makeSmooth(target, samples, format, width, height, isFixed);
      };
}

TEST(Texture, IsShownCoarserWhereItIsTooLargeForTheDevice) {
  MakeStrict();
  constexpr int32_t kWidth = 5000, kHeight = 2;
  const Color32 left{255, 0, 0, 255}, right{0, 0, 255, 255};
  std::vector<Color32> pixels;
  // Columns 0 to 2499 are red and the rest blue. Shrunk to 4 pixels, each one covers 1250 columns,
  // so column 0 is purely red and column 3 purely blue.
  for (int32_t i = 0; i < kWidth * kHeight; ++i) pixels.push_back(i % kWidth < kWidth / 2 ? left : right);
  for (const bool hasMipmaps : {true, false}) {
    const auto picture = Texture::Decode(Png(kWidth, kHeight, pixels), false, Texture::kMostPixels, hasMipmaps);
    const auto shown = std::make_shared<RenderTexture>(4, 4), large = std::make_shared<RenderTexture>(kWidth, kHeight);
    Graphics::Blit(picture, shown);
    EXPECT_EQ(PixelOf(shown, 0, 0), left);
    EXPECT_EQ(PixelOf(shown, 3, 0), right);
    EXPECT_EQ(picture->Width(), kWidth);
    // Pixels puts the lowest row first, but both rows are alike, so the list can be compared
    // without turning it over.
    EXPECT_EQ(picture->Pixels(), pixels) << "code still gets all of it";
    // The left half is 2500 by 2, which is 5000 colours or half of the 10,000 pixels.
    picture->SetPixels(0, 0, kWidth / 2, kHeight, Array<Color>(std::vector<Color>(pixels.size() / 2, {0, 1, 0, 1})));
    picture->Apply();
    Graphics::Blit(picture, large);
    // The target is 5000 wide too, and is still asked for pixels by its full size: column 100 lies
    // in the green half, column 4999 in the blue one.
    EXPECT_EQ(PixelOf(large, 100, kHeight - 1), (Color32{0, 255, 0, 255}));
    EXPECT_EQ(PixelOf(large, kWidth - 1, kHeight - 1), right);
  }
  const auto film = std::make_shared<Texture>(kWidth, kHeight);
  // The second argument is the length of a row in bytes, here 20,000. Pixels that arrive this way
  // must be made coarser as well.
  film->Send(reinterpret_cast<const uint8_t*>(pixels.data()), kWidth * 4);
  const auto shown = std::make_shared<RenderTexture>(4, 4);
  Graphics::Blit(film, shown);
  EXPECT_EQ(PixelOf(shown, 0, 0), left);
  EXPECT_EQ(PixelOf(shown, 3, 0), right);
}

TEST(RenderTexture, HasJaggedEdgesWhereTheDeviceHasNoSmoothOnes) {
  MakeStrict();
  for (const PixelFormat format : {PixelFormat::RGBA8, PixelFormat::RGBA32Float}) {
    // MakeStrict drops requests for more than one sample, so the target has to manage without the
    // 4 it asks for.
    const auto target = std::make_shared<RenderTexture>(
        RenderTextureSettings{.width = 8, .height = 8, .format = format, .depthBits = 24, .samples = 4});
    Graphics::Blit(PictureOf({1, 0, 0, 1}), target);
    EXPECT_EQ(PixelOf(target), (Color32{255, 0, 0, 255}));
  }
}

TEST(RenderTexture, IsSmoothAlsoWhereItsColoursAreRounded) {
  // Mesa reads its overrides when the context is made, so all of this comes before the first draw.
  // Without the two extensions, a float target can't be drawn to as such.
  setenv("NIMBRA_GPU", "es", 1);
  setenv("MESA_GLES_VERSION_OVERRIDE", "3.1", 1);
  setenv("MESA_EXTENSION_OVERRIDE", "-GL_EXT_color_buffer_float -GL_EXT_color_buffer_half_float", 1);
  const auto target = std::make_shared<RenderTexture>(
      RenderTextureSettings{.width = 8, .height = 8, .format = PixelFormat::RGBA32Float, .samples = 4});
  Graphics::Blit(PictureOf({1, 0, 0, 1}), target);
  const auto copy = std::make_shared<RenderTexture>(8, 8);
  // Drawing from the target uses it as a texture, so its samples must have been merged by then.
  Graphics::Blit(target, copy);
  EXPECT_EQ(PixelOf(copy), (Color32{255, 0, 0, 255}));
}

TEST(RenderTexture, IsNotReadAsBlackWhenTheDriverHasLostIt) {
  const auto target = std::make_shared<RenderTexture>(4, 4);
  Graphics::Blit(PictureOf({1, 0, 0, 1}), target);
  // Reading works once before the loss, so the later exception can only come from the replaced
  // functions.
  EXPECT_EQ(PixelOf(target), (Color32{255, 0, 0, 255}));
  epoxy_eglMakeCurrent = [](EGLDisplay, EGLSurface, EGLSurface, EGLContext) -> EGLBoolean { return false; };
  epoxy_eglGetError = []() -> EGLint { return EGL_CONTEXT_LOST; };
  EXPECT_THROW(PixelOf(target), InvalidOperationException) << "a game would save it over a child's picture";
}

TEST(Device, IsToldWhereToReportByTheNameThatItKnows) {
  setenv("NIMBRA_GPU", "least", 1);
  static bool isTold = false;
  epoxy_glDebugMessageCallback = [](GLDEBUGPROC, const void*) {
    ADD_FAILURE() << "OpenGL ES 3.1 has no such function";
  };
  // In OpenGL ES the debug extension's functions carry the KHR suffix, while the plain name
  // belongs to desktop OpenGL. The flag is static so that a lambda without captures can set it.
  epoxy_glDebugMessageCallbackKHR = [](GLDEBUGPROC, const void*) { isTold = true; };
  Gpu::Start();
  EXPECT_TRUE(isTold);
}

TEST(RenderTexture, APooledOneGoesWhenNobodyBorrowsIt) {
  const size_t before = HeldMemory::Total();
  // Borrows, creates and returns a texture. The address is only compared, to show that the second
  // round got the same one.
  const auto use = [] {
    const auto texture = RenderTexture::Borrow(100, 100);
    texture->Create();
    RenderTexture::Return(texture);
    return texture.get();
  };
  EXPECT_EQ(use(), use());
  EXPECT_EQ(HeldMemory::Total(), before + 100 * 100 * 4);
  // These are 6 seconds in 60 frames, after which the unused 40,000 bytes must be gone.
  for (int i = 0; i < 60; ++i) Frame::Step(0.1f);
  EXPECT_EQ(HeldMemory::Total(), before);
}

TEST(Texture, RefusesWhatIsNoWholePicture) {
  Texture texture(3, 1);
  const Bytes whole[] = {Png(2, 2, std::vector<Color32>(4, Color32{1, 2, 3, 4})), GreyJpeg(30, 20, 77)};
  for (const Bytes& file : whole) {
    // Cuts the file at every fifth length from 0. Both files must be longer than 16 bytes, or the
    // unsigned subtraction would wrap.
    for (size_t length = 0; length < file.Length() - 16; length += 5) {  // the last 16 hold no pixels
      EXPECT_FALSE(texture.LoadImage(Bytes(file.Span().first(length)))) << length << " of " << file.Length();
    }
  }
  EXPECT_FALSE(texture.LoadImage(nullptr));
  EXPECT_FALSE(texture.LoadImage(BytesOf("GIF89a")));

  Bytes huge(whole[0].Span());
  // A PNG stores its width at bytes 16 to 19 and its height at 20 to 23, highest byte first.
  // Setting the second byte of each adds 65,536 to 2. Multiplied in 32 bits, the sides would wrap
  // to a harmless looking 262,148.
  huge[17] = huge[21] = 1;  // 65,538 by 65,538, in a file of a hundred bytes
  EXPECT_FALSE(texture.LoadImage(huge));
  // None of the refused files may have touched the picture that was there before.
  EXPECT_EQ(texture.Width(), 3);
  EXPECT_THROW(Texture(1 << 16, 1 << 16), ArgumentOutOfRangeException);
}

TEST(Texture, IsWhatAFieldForAnyObjectGetsOfAPicture) {
  const AssetFormat* format = AssetFormat::Find("ball.png", TypeOf<Object>());
  EXPECT_TRUE(format->type == &TypeOf<Texture>() || format->type == &TypeOf<Sprite>()) << format->type->Name();
}

TEST(Sprite, TakesWhatTheSettingsBesideItsPictureSay) {
  // Stands in for the asset source and answers every path with a 20 by 10 texture, the size that
  // the pivots below are worked out from.
  struct Shelf : IAssetSource {
    Value Load(std::string_view, const TypeInfo&, std::string_view) const override {
      return std::make_shared<Texture>(20, 10);
    }
  };
  auto read = [](const char* settings) {
    const Text key = "ball.png";
    const AssetFormat* format = AssetFormat::Find(key, TypeOf<Sprite>());
    const Bytes content = settings ? BytesOf(settings) : nullptr;
    // Loading has two steps: decode takes the key, picture and settings, and finish fetches what
    // else is needed from the source. A sprite gets no picture bytes here, since its texture comes
    // from Shelf.
    return format->decode({key, nullptr, content}).finish(Shelf()).As<std::shared_ptr<Sprite>>();
  };
  const auto ball = read(R"({"pixelsPerUnit": 50, "pivot": [0, 1], "border": [1, 2, 3, 4]})");
  EXPECT_EQ(ball->PixelsPerUnit(), 50);
  // The pivot is written as fractions and kept in pixels, so [0, 1] on a 20 by 10 picture becomes
  // (0, 10).
  EXPECT_EQ(ball->Pivot(), (Vector2{0, 10}));
  EXPECT_EQ(ball->Border(), (Vector4{1, 2, 3, 4}));
  const Bytes picture = Texture(2, 2).ToPng(), settings = BytesOf(R"({"wrap": "Repeat", "filter": "Point"})");
  const auto bricks =
      AssetFormat::Find("bricks.png", TypeOf<Texture>())
          ->decode({"bricks.png", picture, settings})
          .finish(Shelf())
          .As<std::shared_ptr<Texture>>();
  EXPECT_EQ(bricks->Wrap(), WrapMode::Repeat);
  EXPECT_EQ(bricks->Filter(), FilterMode::Point);
  // No settings, broken JSON and unusable values all end in the defaults: 100 pixels per unit and
  // the centre, (10, 5). The cast lets the list have a single element type.
  for (const char* usual : {static_cast<const char*>(nullptr), "{", R"({"pixelsPerUnit": -1, "border": "wide"})"}) {
    EXPECT_EQ(read(usual)->PixelsPerUnit(), 100);
    EXPECT_EQ(read(usual)->Pivot(), (Vector2{10, 5}));
  }
}

}  // namespace
}  // namespace Engine
