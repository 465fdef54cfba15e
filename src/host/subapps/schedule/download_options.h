#pragma once

#include "engine/core/array.h"
#include "host/lifecycle/segments_download_policy.h"
#include "host/lifecycle/sub_app_download_mode.h"

namespace App::Main {

/// What happens to a request when the largest allowed number of downloads is already running.
enum class SuperDownloadStrategy {
  WaitFirst,
  DownloadFirst,  ///< The request starts at once, and a running download has to wait.
};

class DownloadOptions;
using DownloadOptionsPtr = std::shared_ptr<DownloadOptions>;

/// A request to the download scheduler: a sub-app, some of its segments, or both.
///
///     auto game = DownloadOptions::ForSubApp("s12", false, SubAppDownloadMode::Manual);
///     game->SetCorrelateOptions(DownloadOptions::ForSegments("s3", {"songs"}));    // which the game needs, too
///     auto entry = SubAppSuperDownloadMan::Current()->AddDownload(game);
///
/// The scheduler keeps this very object, and changes its mode, tag and strategy when the same is requested again.
class DownloadOptions {
  REFLECT()
 public:
  using Text = Engine::Text;
  using Texts = Engine::Array<Text>;

  /// Makes a request. The id "__dev__" stands for the configured sub-app. `segments` is sorted, which changes the
  /// caller's array. `onlySegments` needs at least one segment, and can't be combined with `includeAllSegments`.
  explicit DownloadOptions(const Text& subAppId, bool onlySegments = false,
                           SubAppDownloadMode downloadMode = SubAppDownloadMode::Automatic,
                           bool includeAllSegments = false, const Texts& segments = nullptr, const Text& tag = nullptr,
                           const Text& overrideLang = nullptr,
                           ::App::Main::SegmentsDownloadPolicy segDownPolicy = SegmentsDownloadPolicy::None);

  static DownloadOptionsPtr ForSubApp(const Text& subAppId, bool includeAllSegments = false,
                                      SubAppDownloadMode downloadMode = SubAppDownloadMode::Automatic,
                                      const Text& tag = nullptr, const Text& overrideLang = nullptr,
                                      ::App::Main::SegmentsDownloadPolicy segDownPolicy = SegmentsDownloadPolicy::None);
  static DownloadOptionsPtr ForSegments(const Text& subAppId, const Texts& segments,
                                        SubAppDownloadMode downloadMode = SubAppDownloadMode::Automatic,
                                        const Text& tag = nullptr);
  static DownloadOptionsPtr ForBoth(
      const Text& subAppId, const Texts& segments, SubAppDownloadMode downloadMode = SubAppDownloadMode::Automatic,
      ::App::Main::SegmentsDownloadPolicy segDownPolicy = SegmentsDownloadPolicy::None, const Text& tag = nullptr);
  // A pointer would be taken for the truth value.
  template <class... A>
  explicit DownloadOptions(const Text&, const char*, A&&...) = delete;
  template <class... A>
  static DownloadOptionsPtr ForSubApp(const Text&, const char*, A&&...) = delete;

  PROPERTY const Text& SubAppId() const { return _subAppId; }
  /// Whether only segments are wanted, without the sub-app's main part.
  PROPERTY bool OnlySegments() const { return _onlySegments; }
  /// Whether all segments are wanted in addition to the main part.
  PROPERTY bool IncludeAllSegments() const { return _includeAllSegments; }
  /// The names of the segments that are wanted; may be none.
  PROPERTY const Texts& Segments() const { return _segments; }
  /// The language to download; none stands for the app's language.
  PROPERTY const Text& OverrideLang() const { return _overrideLang; }
  /// Which optional segments are wanted. It is `All` with `IncludeAllSegments`.
  PROPERTY ::App::Main::SegmentsDownloadPolicy SegmentsDownloadPolicy() const { return _segmentsDownloadPolicy; }

  PROPERTY SubAppDownloadMode DownloadMode = SubAppDownloadMode::Automatic;
  PROPERTY Text Tag;  ///< A mark for the request. The scheduler prefers requests whose tag is its `PriorityTag`.
  PROPERTY SuperDownloadStrategy DownloadStrategy = SuperDownloadStrategy::WaitFirst;

  /// A further request that the same download fulfils after this one. It may have a further one itself.
  PROPERTY const DownloadOptionsPtr& CorrelateOptions() const { return _correlateOptions; }
  /// Throws `ArgumentException` when the further requests lead back to this one.
  void SetCorrelateOptions(DownloadOptionsPtr value);

  /// Whether both requests ask for the same files. Their mode and strategy don't matter.
  bool ContentMatches(const DownloadOptionsPtr& other) const;
  bool Matches(const DownloadOptionsPtr& other) const;  ///< Whether both ask for the same files in the same mode.
  Text ToString() const;                                ///< The request as text. Only debug builds show all of it.

 private:
  HIDDEN bool AsksForTheSameAs(const DownloadOptions& other) const;

  Text _subAppId;
  bool _onlySegments;
  bool _includeAllSegments;
  Texts _segments;
  Text _overrideLang;
  ::App::Main::SegmentsDownloadPolicy _segmentsDownloadPolicy;
  DownloadOptionsPtr _correlateOptions;
};

}  // namespace App::Main
