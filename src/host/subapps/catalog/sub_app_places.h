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

  /// The beginning of the folders that hold the segments' files. Their name follows.
  static constexpr std::string_view SEGMENT_FOLDER = "res#segment_";
  /// The segment that a file belongs to, by its path in the sub-app's folder. It is empty for all other files.
  static std::string_view SegmentOf(std::string_view path);
  /// Whether a folder has a file as part of a segment that was downloaded and is whole. Such a file is newer than that of
  /// the app package.
  static bool HasDownloadedSegmentOf(std::string_view path, const Engine::Text& folder);

  /// The folder that the sub-app is started from: its folder on the device once that is complete, or else the app
  /// package's. None when neither is there.
  Engine::Text whole;
  /// The folder on the device, whether it is there or not. Everything that is downloaded of the sub-app arrives here.
  Engine::Text downloaded;

  /// Whether the sub-app is read from the app package.
  bool IsEmbedded() const { return whole != nullptr && whole != downloaded; }
};

}  // namespace App::Main
