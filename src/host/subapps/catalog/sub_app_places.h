#pragma once

#include "engine/core/array.h"
#include "engine/core/text.h"

namespace App::Main {

/// Where a sub-app lies. Whoever needs one of its folders asks here, or calls `GetSubAppResourceRoot` in C#.
///
///     const SubAppPlaces places = SubAppPlaces::Of("s12");
///     if (places.whole != nullptr) options = SubAppManageUtil::ReadLaunchOptions(places.whole);
///
/// A sub-app that ships with the app is read from the app package as long as the device has no complete copy: when
/// there was no room for one, or after an update that was broken off. Its segments are on the device all the same.
struct SubAppPlaces {
  /// `ArgumentException` for an id that can't name a folder.
  static SubAppPlaces Of(const Engine::Text& id);
  /// The folders with what the catalog of a running sub-app lists: the one that it was started from, and the one where its
  /// segments arrive. They may be the same.
  static Engine::Array<Engine::Text> RootsOf(const Engine::Text& id, const Engine::Text& startedFrom);

  /// The folder that the sub-app is started from: its folder on the device once that is complete, or else the app
  /// package's. None when neither is there.
  Engine::Text whole;
  /// The folder on the device, whether it is there or not. Everything that is downloaded of the sub-app arrives here.
  Engine::Text downloaded;

  /// Whether the sub-app is read from the app package.
  bool IsEmbedded() const { return whole != nullptr && whole != downloaded; }
};

}  // namespace App::Main
