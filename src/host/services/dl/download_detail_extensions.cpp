/*
 * Takes the raw value of a download once per call, turns bytes into text or a picture and text
 * into bytes where needed, and leaves the rest to one checked cast.
 */
#include "host/services/dl/download_detail_extensions.h"

#include "engine/core/unicode.h"

using namespace Engine;
using Pivra::DL;

namespace {

template <class T>
T AsItIs(const Value& result) {
  // An empty value skips the check, so a download without a result gives an empty T instead of the
  // exception.
  if (result && !result.Is<T>()) throw NotSupportedException("ResultRaw");
  return result.As<T>();
}

}  // namespace

Bytes DownloadDetailExtensions::ResultBytes(const DL::IDownloadDetailResult& dd) {
  const Value result = dd.ResultRaw();
  return result.Is<Text>() ? BytesOf(result.As<Text>()) : AsItIs<Bytes>(result);
}

Text DownloadDetailExtensions::ResultString(const DL::IDownloadDetailResult& dd) {
  const Value result = dd.ResultRaw();
  return result.Is<Bytes>() ? Text(Unicode::DecodeUtf8(ViewOf(result.As<Bytes>()))) : AsItIs<Text>(result);
}

std::shared_ptr<Texture> DownloadDetailExtensions::ResultTexture(const DL::IDownloadDetailResult& dd,
                                                                 bool nonReadable) {
  const Value result = dd.ResultRaw();
  // Only bytes are decoded; a finished texture passes through, and `nonReadable` has no effect on
  // it.
  if (result.Is<Bytes>()) return Texture::Decode(result.As<Bytes>(), nonReadable);
  return AsItIs<std::shared_ptr<Texture>>(result);
}

std::shared_ptr<AudioClip> DownloadDetailExtensions::ResultAudio(const DL::IDownloadDetailResult& dd) {
  return AsItIs<std::shared_ptr<AudioClip>>(dd.ResultRaw());
}
