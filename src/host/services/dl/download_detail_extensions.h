#pragma once

#include "host/services/dl/dl.h"

/// Converts the result of a fetch. Without a result they give none. They throw `NotSupportedException` when the result
/// can't be converted.
///
///     string news = (await DL.GetUrlAsync(url)).ResultString();      // in C#
class DownloadDetailExtensions {
  REFLECT()
 public:
  MARK(Extension) static Engine::Bytes ResultBytes(const Pivra::DL::IDownloadDetailResult& dd);
  MARK(Extension) static Engine::Text ResultString(const Pivra::DL::IDownloadDetailResult& dd);
  /// Also gives none for bytes that are no picture.
  MARK(Extension)
  static std::shared_ptr<Engine::Texture> ResultTexture(const Pivra::DL::IDownloadDetailResult& dd,
                                                        bool nonReadable = false);
  MARK(Extension) static std::shared_ptr<Engine::AudioClip> ResultAudio(const Pivra::DL::IDownloadDetailResult& dd);
};
