#pragma once

#include "host/services/dl/dl.h"

/// A fetch's result as what the caller needs. None when it has none; `NotSupportedException` when it is of a kind that
/// can't become that.
///
///     string news = (await DL.GetUrlAsync(url)).ResultString();      // in C#
class DownloadDetailExtensions {
  REFLECT()
 public:
  MARK(Extension) static Engine::Bytes ResultBytes(const Pivra::DL::IDownloadDetailResult& dd);
  MARK(Extension) static Engine::Text ResultString(const Pivra::DL::IDownloadDetailResult& dd);
  /// Also none for bytes that are no picture.
  MARK(Extension)
  static std::shared_ptr<Engine::Texture> ResultTexture(const Pivra::DL::IDownloadDetailResult& dd,
                                                        bool nonReadable = false);
  MARK(Extension) static std::shared_ptr<Engine::AudioClip> ResultAudio(const Pivra::DL::IDownloadDetailResult& dd);
};
