/*
 * Fetches a sound by its URL, decodes it and plays it on a channel. `LoadResource` takes the clip
 * from `CachePool` or else from `LoadClip`, and stores it in `Result` with a new player object;
 * `SetIsDone` then starts it through `PlayAudio`.
 */
#include "host/assets/loaders/audio_loader.h"

#include "engine/tasks/workers.h"
#include "engine/web/web_request.h"
#include "host/base/files/string_extensions.h"
#include "host/net/cache/url_caching.h"
#include "host/services/aud/preload_audio_info.h"

namespace Lumora::Nimbra::Loaders {

using namespace Engine;
using Caching::UrlCaching;
using PreloadAudioInfo = Pivra::Impl::Aud::Master::PreloadAudioInfo;

Text AudioLoaderBase::ToString() const { return LoaderBase::ToString() + ", Url: " + url; }

void AudioLoaderBase::PlayAudio() {
  if (!IsDone) return;
  if (!channel) throw NullReferenceException("channel");
  if (Exception) Exception->Throw();
  if (Result) channel->Play(Result, nullptr);
}

void AudioLoaderBase::SetIsDone(const ErrorPtr& exception) {
  // A repeated call must not play the sound twice.
  if (CheckIsDone()) return;
  // Keeps the loader alive, as its members are still read after the base class has finished.
  const auto self = shared_from_this();
  LoaderBase::SetIsDone(exception);
  if (playAfterLoaded && channel && !exception && !Exception) PlayAudio();
}

void AudioLoaderBase::Reset() {
  LoaderBase::Reset();
  Result = nullptr;
}

Task<Ref<SceneObject>> UrlAudioLoader::LoadResource(CancelToken token) {
  if (loadType != LoaderUtil::LoadType::Audio) ThrowNotSupported();
  auto clip = CachePool ? std::dynamic_pointer_cast<AudioClip>(CachePool->Get(url)) : nullptr;
  if (!clip) clip = co_await LoadClip(token);
  if (!clip) co_return nullptr;
  const Ref<SceneObject> player = SceneObject::Create(url);
  const Ref<AudioSource> source = player->AddComponent<AudioSource>();
  // The sound should start through `PlayAudio`, not when the player is enabled.
  source->playOnEnable = false;
  Result = std::make_shared<PreloadAudioInfo>(url, clip, source);
  co_return player;
}

/// None when the load was cancelled.
Task<std::shared_ptr<AudioClip>> UrlAudioLoader::LoadClip(CancelToken token) {
  // A copy, because `url` may change during the waits, while the file and the cached clip must
  // belong to the same key.
  const Text key = url;
  const auto file = UrlCaching::GetFile(key);
  co_await file;
  // Tested before the error, so a cancelled load ends quietly even if the download failed.
  if (token.IsCancellationRequested()) co_return nullptr;
  if (file->Exception()) file->Exception()->Throw();

  const WebRequestPtr request = WebRequest::Get(StringExtensions::ToUWRUrl(file->FilePath()));
  co_await *request->Send();
  if (token.IsCancellationRequested()) co_return nullptr;
  if (request->Error()) throw LoaderException(request->ErrorText());
  const auto clip = co_await Workers::Compute([data = request->Data()] { return AudioClip::Decode(data.Span()); });
  if (token.IsCancellationRequested()) co_return nullptr;
  if (!clip) {
    // Otherwise the next attempt could get the same unusable file again.
    UrlCaching::Discard(key);
    throw LoaderException(fmt::format("{} isn't a sound.", key));
  }
  if (!CachePool) co_return clip;
  // Another loader may have been faster. To replace its clip would destroy it, while it may be playing.
  if (const auto known = std::dynamic_pointer_cast<AudioClip>(CachePool->Get(key))) co_return known;
  CachePool->Add(key, clip);
  co_return clip;
}

}  // namespace Lumora::Nimbra::Loaders
