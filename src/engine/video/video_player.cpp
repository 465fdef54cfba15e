/*
 * Ties a film to a component: it opens a `VideoPlayback`, shows its pictures through a
 * `VideoTexture` and raises the events. The playback calls `Follow`, which advances it, passes on
 * a new picture and then tells the listeners. Enabled players stand in `Active`, where `DrawAll`
 * looks for those that belong to the camera and plane being drawn. `_video` is there only between
 * `Open` and `Stop`; volumes and a first frame set before are kept by the player and handed over
 * on opening.
 */
#include "engine/video/video_player.h"

#include "engine/core/guarded.h"
#include "engine/gpu/changes.h"
#include "engine/gpu/drawing.h"
#include "engine/video/video_playback.h"
#include "engine/video/video_texture.h"

namespace Engine {
namespace {

std::vector<VideoPlayer*>& Active() {
  static auto& active = *new std::vector<VideoPlayer*>();
  return active;
}

}  // namespace

VideoPlayer::VideoPlayer() : _texture(std::make_unique<VideoTexture>()) {
  // Registered once, with the first player; `DrawAll` then serves all that stand in `Active`.
  [[maybe_unused]] static const bool draws = [] {
    Camera::PlaneDrawn() += &VideoPlayer::DrawAll;
    return true;
  }();
}
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::DrawAll(Ref<Camera> seen, CameraPlane plane) {
  const VideoTarget wanted = plane == CameraPlane::Far ? VideoTarget::FarPlane : VideoTarget::NearPlane;
  const Rect pixels = seen->PixelRect();
  // Players on the same plane are drawn in the order in which they were enabled.
  for (const VideoPlayer* player : Active()) {
    const bool isShown = !player->IsDestroyed() && player->target == wanted && player->camera == seen;
    if (!isShown || !player->_texture->HasPicture()) continue;
    const auto& material = player->_texture->Fitted(player->fit, pixels.width, pixels.height);
    (plane == CameraPlane::Far ? Gpu::DrawBehind : Gpu::DrawOver)(material);
  }
}

void VideoPlayer::SetSource(Text source) {
  if (source == _source) return;
  Stop();
  _source = std::move(source);
}

std::shared_ptr<RenderTexture> VideoPlayer::TargetTexture() const {
  return _targetTexture || target != VideoTarget::Texture ? _targetTexture : _texture->Get();
}
void VideoPlayer::SetTargetTexture(std::shared_ptr<RenderTexture> texture) {
  // The player's own texture is kept as null, so giving back what `TargetTexture` returned doesn't
  // make the video draw into itself.
  _targetTexture = texture == _texture->Get() ? nullptr : std::move(texture);
  // A paused video brings no new picture, so the current one is drawn at once.
  if (_targetTexture && target == VideoTarget::Texture && _texture->HasPicture()) {
    _texture->DrawInto(_targetTexture, fit);
  }
}
std::shared_ptr<Texture> VideoPlayer::Picture() const { return _texture->HasPicture() ? _texture->Get() : nullptr; }

void VideoPlayer::Open() {
  if (_video || _source.IsEmpty()) return;
  _video = VideoPlayback::Open(_source, [this](float seconds) { Follow(seconds); });
  _video->Hold(!IsActiveAndEnabled());
  for (size_t i = 0; i < _volumes.size(); ++i) _video->SetVolume(i, _volumes[i]);
  // Used up here: after a `Stop`, the next opening begins at picture 0 unless `SetFrame` is called
  // again.
  _video->Seek(std::exchange(_firstFrame, 0));
}
void VideoPlayer::Prepare() {
  Open();
  // Set for a video that is ready, too, so that the next `Follow` raises `Prepared` again.
  _isAwaited = true;
}
void VideoPlayer::Play() {
  if (!_video) Prepare();
  if (_video) _video->Play();
}
void VideoPlayer::Pause() {
  if (_video) _video->Pause();
}
void VideoPlayer::Stop() {
  _video = nullptr;
  _isAwaited = false;
  _texture->Clear();
}

void VideoPlayer::Follow(float seconds) {
  if (!IsActiveAndEnabled()) return;
  // `self` and `video` are held because a listener may destroy the player or change its source;
  // `raise` checks both before each event.
  const Ref<VideoPlayer> self(this);
  const std::shared_ptr<VideoPlayback> video = _video;
  const VideoPlayback::Changes changes = video->Advance(seconds, {loop, waitsForFirstFrame});
  if (changes.hasNewPicture) {
    _texture->Show(video->Picture(), *video->Info());
    if (_targetTexture && target == VideoTarget::Texture) _texture->DrawInto(_targetTexture, fit);
  }
  const auto raise = [&](Event<Ref<VideoPlayer>> VideoPlayer::* event) {
    if (self && _video == video) Guarded([&] { (this->*event)(self); });  // a listener may have stopped it
  };
  // The flag is cleared only once the first picture is there; until then the condition stops
  // before the exchange.
  if (video->IsReady() && std::exchange(_isAwaited, false)) raise(&VideoPlayer::Prepared);
  if (changes.hasStarted) raise(&VideoPlayer::Started);
  for (int32_t i = 0; i < changes.rounds; ++i) raise(&VideoPlayer::LoopPointReached);
}

bool VideoPlayer::IsPrepared() const { return _video && _video->IsReady(); }
bool VideoPlayer::IsPlaying() const { return _video && _video->IsPlaying(); }
double VideoPlayer::Time() const { return _video ? _video->Time() : 0; }
double VideoPlayer::Length() const { return _video ? _video->Length() : 0; }
int64_t VideoPlayer::FrameCount() const {
  const VideoInfo* const info = _video ? _video->Info() : nullptr;
  return info ? info->frameCount : 0;
}
int64_t VideoPlayer::Frame() const { return _video ? _video->Number() : _firstFrame; }
void VideoPlayer::SetFrame(int64_t frame) {
  if (_video) _video->Seek(frame);
  else _firstFrame = std::max(frame, int64_t{0});
}

int32_t VideoPlayer::TrackCount() const {
  const VideoInfo* const info = _video ? _video->Info() : nullptr;
  return info ? static_cast<int32_t>(info->tracks.size()) : 0;
}
float VideoPlayer::TrackVolume(int32_t track) const {
  const auto index = static_cast<size_t>(track);
  // A negative track becomes a huge index and so fails here, too.
  if (index >= VideoFile::kMostTracks) throw ArgumentOutOfRangeException("track");
  return index < _volumes.size() ? _volumes[index] : index == 0;
}
// Fills up with the defaults, 1 for the first track and 0 for the others: setting track 2 first
// gives 1, 0 and then the new volume.
void VideoPlayer::SetTrackVolume(int32_t track, float volume) {
  const auto index = static_cast<size_t>(track);
  if (index >= VideoFile::kMostTracks) throw ArgumentOutOfRangeException("track");
  while (_volumes.size() <= index) _volumes.push_back(_volumes.empty());
  _volumes[index] = volume > 0 ? std::min(volume, 1.0f) : 0;
  if (_video) _video->SetVolume(index, volume);
}

void VideoPlayer::OnEnable() {
  Active().push_back(this);
  Gpu::MarkChanged();
  if (_video) _video->Hold(false);
}
void VideoPlayer::OnStart() {
  if (playOnCreate) Play();
}
void VideoPlayer::OnDisable() {
  std::erase(Active(), this);
  Gpu::MarkChanged();
  // Held rather than stopped, so the video goes on from the same place when the player is enabled
  // again.
  if (_video) _video->Hold(true);
}
void VideoPlayer::OnPause(bool paused) {
  if (_video) _video->Hold(paused);
}

}  // namespace Engine
