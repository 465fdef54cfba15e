/*
 * Draws brushes into a mask and asks which share of it is covered by more than a given strength.
 * Places and sizes are given in the units of the full mask, while the texture behind it may be
 * smaller. `Make` returns a mask with its shader set and its pixels readable, as the questions
 * need both.
 */
#include "host/gameplay/painting/draw_mask.h"

#include "host/gameplay/painting/easel.h"
#include "support/csharp_checks.h"

namespace Lumora::Nimbra::DrawMask {
namespace {

class Masks : public Easel {
 protected:
  static std::unique_ptr<DrawMask> Make(int32_t width, int32_t height, int32_t downSample) {
    auto mask = std::make_unique<DrawMask>(width, height, downSample, 1920, 1080);
    mask->Init(Shader::Find("Lumora/DrawMask"));
    mask->SetReadable(true);
    return mask;
  }
};

TEST_F(Masks, KeepTheirSizeOnEveryScreen) {
  const auto mask = Make(1920, 1080, 1);
  EXPECT_EQ(mask->InternalTexture()->Width(), 960);
  EXPECT_EQ(mask->InternalTexture()->Height(), 540);
  // The texture has half the size, so the stamp is 50 pixels wide around (480, 270) and begins at
  // x = 455.
  mask->Draw(Brush(8), {960, 540}, 100);
  EXPECT_NEAR(mask->GetPercent(0.5f), 50.f * 50 / (960 * 540), 1e-5f);
  EXPECT_EQ(mask->GetPercent(1), 0);
  EXPECT_EQ(PixelOf(mask->InternalTexture(), 456, 270).r, 255);
  EXPECT_EQ(PixelOf(mask->InternalTexture(), 454, 270).r, 0);
  // The size is shifted right, and a shift by 33 counts as one by 33 - 32 = 1.
  EXPECT_EQ(Make(64, 64, 33)->InternalTexture()->Width(), 32);
  EXPECT_THROW(Make(1 << 30, 1 << 30, 0), ArgumentOutOfRangeException);
  mask->SetAdapterWidth(0);
  mask->SetAdapterHeight(20000);
  EXPECT_EQ(mask->AdapterWidth(), 1);
  EXPECT_EQ(mask->AdapterHeight(), 16384);
}

TEST_F(Masks, TellWhatTheyCover) {
  const auto mask = Make(100, 100, 0);
  EXPECT_EQ(mask->GetPercent(0), 0);
  const auto half = PictureOf({1, 1, 1, 0.6f}, 10, 10);
  // The place is moved to the corner (0, 100), where a quarter of the stamp is inside: 20 by 20 of
  // 100 by 100 is 0.04. Repeated strokes stay at 0.6 and don't add up.
  for (int32_t i = 0; i < 3; ++i) mask->Draw(half, {-50, 200}, 40);  // the nearest corner, again and again
  EXPECT_FLOAT_EQ(mask->GetPercent(0.5f), 0.04f);
  EXPECT_EQ(mask->GetPercent(0.7f), 0);
  EXPECT_FLOAT_EQ(mask->GetPercent(0, 80, 20, 100, 0.5f), 1);
  // The numbers are two corners, not a corner and a size: x from 10 to 30 and y from 50 to 100,
  // cut at the edge. Of these 1000 units 10 by 20 are covered.
  EXPECT_FLOAT_EQ(mask->GetPercent(10, 50, 30, 1000, 0.5f), 0.2f);
  EXPECT_EQ(mask->GetPercent(50, 0, 20, 100, 0.5f), 0) << "nothing lies there";
  // The stamp rises from 0.6 to 0.8 and the rest from 0 to 0.2.
  mask->Add(0.2f);
  EXPECT_FLOAT_EQ(mask->GetPercent(0.7f), 0.04f);
  EXPECT_EQ(mask->GetPercent(0.1f), 1);
  mask->Reset();
  EXPECT_EQ(mask->GetPercent(0), 0);
  mask->Init(nullptr);
  mask->Add(1);
  EXPECT_EQ(mask->GetPercent(0), 0);
  mask->Dispose();
  mask->Dispose();
  mask->Reset();
  mask->SetReadable(true);
  EXPECT_FALSE(mask->Readable());
}

TEST_F(Masks, AreThereForGames) { RunChecks("tests/host/gameplay/painting/Paints.cs"); }

}  // namespace
}  // namespace Lumora::Nimbra::DrawMask
