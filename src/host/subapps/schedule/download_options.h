#pragma once

#include "engine/core/array.h"
#include "host/lifecycle/segments_download_policy.h"
#include "host/lifecycle/sub_app_download_mode.h"

namespace App::Main {

/// What happens to a request while as many downloads run as may.
enum class SuperDownloadStrategy {
  WaitFirst,
  DownloadFirst,  ///< It starts, and a running download waits instead.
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

  /// "__dev__" stands for the configured sub-app. `segments` are put in order, in the caller's array. With
  /// `onlySegments` there must be some, and `includeAllSegments` contradicts it.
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
  PROPERTY bool OnlySegments() const { return _onlySegments; }              ///< Without the sub-app's main part.
  PROPERTY bool IncludeAllSegments() const { return _includeAllSegments; }  ///< Beside the main part.
  PROPERTY const Texts& Segments() const { return _segments; }              ///< May be none.
  PROPERTY const Text& OverrideLang() const { return _overrideLang; }       ///< None: the app's language.
  /// `All` with `IncludeAllSegments`.
  PROPERTY ::App::Main::SegmentsDownloadPolicy SegmentsDownloadPolicy() const { return _segmentsDownloadPolicy; }

  PROPERTY SubAppDownloadMode DownloadMode = SubAppDownloadMode::Automatic;
  PROPERTY Text Tag;  ///< The scheduler prefers those with its `PriorityTag`.
  PROPERTY SuperDownloadStrategy DownloadStrategy = SuperDownloadStrategy::WaitFirst;

  /// What the same download fetches after this; that may name more in turn.
  PROPERTY const DownloadOptionsPtr& CorrelateOptions() const { return _correlateOptions; }
  void SetCorrelateOptions(DownloadOptionsPtr value);  ///< `ArgumentException` for a chain that leads back here.

  /// Whether both ask for the same files, whoever wants them and how urgently.
  bool ContentMatches(const DownloadOptionsPtr& other) const;
  bool Matches(const DownloadOptionsPtr& other) const;  ///< The same, and equally urgent.
  Text ToString() const;                                ///< All of it in debug builds.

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
