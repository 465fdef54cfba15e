/*
 * Runs a game's C# code as a guest and compares what it prints, and what the host sees on the same
 * channel, with fixed text. Play calls a method of Band, lets time pass and takes the printed text
 * away, so each expectation covers one call. The tests on SoundTest make a Guest of their own
 * instead, since they have to end it before the fixture goes.
 */
#include "engine/hot/guest.h"
#include "sounds.h"

namespace Pivra {
namespace {

/// A game's own code, as an author writes it.
struct HotSoundsTest : SoundTest {
  std::string Play(std::string_view method, double seconds) {
    guest.Call("Band", method);
    heard.Run(seconds);
    return std::exchange(guest.printed, "");
  }
  Guest guest{CompileGuestFiles("tests/host/audio/Band.cs")};
};

TEST_F(HotSoundsTest, AuthorsPlaySounds) {
  EXPECT_EQ(Play("Song", 2), "2 True True; 2 song ended; ");
  EXPECT_EQ(Play("Voice", 1.1), "1 hello band; False True; Auto 1 hello; ");
  EXPECT_EQ(Play("Lullaby", 1.1), "keep 1 lullaby; drop 1 lullaby; ");
  EXPECT_EQ(Play("Own", 3), "True 4; ");
  EXPECT_GT(heard.Loudness(2.9), 0.4f);
}

TEST_F(HotSoundsTest, AuthorsPlayComposedSounds) {
  EXPECT_EQ(Play("Concert", 1.5), "1; ");
  std::string keys;
  for (const Sound& sound : Aud::GetChannel("band")->AudioList()) keys += sound->Key().String() + "; ";
  EXPECT_EQ(keys, "3 beat; 9 calm; 9 wild; 1 two; ");
  EXPECT_EQ(Aud::GetChannel("band")->GetInfo("9 wild")->Volume(), 0.5f);
}

TEST_F(SoundTest, AGameHasItsOwnLoaderAtEachVisit) {
  for (const int visit : {1, 2}) {
    Guest guest(CompileGuestFiles("tests/host/audio/Band.cs"));
    guest.Call("Band", "Song");
    // No time runs before this check, so the line about the song's end, which AuthorsPlaySounds
    // expects, is not printed yet.
    EXPECT_EQ(guest.printed, "2 True True; ") << visit;
  }
}

TEST_F(SoundTest, AChannelThatOutlivesTheLoaderOfAGameLoadsWithTheDefaultOne) {
  Guest game(CompileGuestFiles("tests/host/audio/Band.cs"));
  game.Call("Band", "Song");
  const auto band = Aud::GetChannel("band");  // the host uses it, too
  game.Dispose();
  heard.Run(1);
  // The game and its loader are gone, so this clip comes from the tones that SoundTest has set as
  // the default loader.
  EXPECT_TRUE(band->Play("1 hello")->IsLoaded());
  band->PlaySequence(std::vector<Aud::KeySound>{{"1 one", nullptr}});
  heard.Run(0.1);
  EXPECT_TRUE(band->GetInfo("1 one"));
}

TEST_F(HotSoundsTest, AuthorsAskComposedSoundsLongAfterTheirEnd) {
  Play("Encore", 2);
  EXPECT_EQ(Play("GoHome", 0.1), "True 0; True 1; True 0; ");
  EXPECT_EQ(Play("GoHome", 0.1), "True 0; True 1; True 0; ");
}

}  // namespace
}  // namespace Pivra
