/*
 * Plays a video on a canvas. Open gives VideoPlayback a callback, Follow, which advances the
 * video, puts a new picture into the texture and then raises events. The display isn't notified:
 * in each late update it compares the player's picture and size with those its quad was made for,
 * and asks for new geometry when they differ. Being disabled or paused goes through Hold, apart
 * from Play and Pause, so a playing video needs no new Play afterwards.
 */
#include "engine/video/media_player.h"

#include "engine/core/guarded.h"
#include "engine/ui/mask.h"
#include "engine/video/video_playback.h"
#include "engine/video/video_texture.h"

namespace Engine {
namespace {

/// The canvas's own shader, for a picture whose other half is its alpha.
constexpr std::string_view kPackedAlpha = R"(
shader "Video/PackedAlpha"
keywords TOP_BOTTOM
property _MainTex texture black
queue transparent
pass colour cull=off depth-test=always depth-write=off blend=alpha
  vertex
    out vec2 uv; out vec4 color; out vec3 worldPosition;
    void main() {
      uv = inUv0.xy; color = inColor; worldPosition = inPosition.xyz;
      gl_Position = _ViewProjection * vec4(inPosition.xyz, 1.0);
    }
  fragment
    uniform sampler2D _MainTex;
    in vec2 uv; in vec4 color; in vec3 worldPosition; out vec4 pixel;
    void main() {
      // Half a pixel from the seam, so that the halves don't mix.
      vec2 edge = 0.5 / vec2(textureSize(_MainTex, 0));
    #ifdef TOP_BOTTOM
      vec2 place = vec2(uv.x, clamp(0.5 + uv.y * 0.5, 0.5 + edge.y, 1.0)), other = vec2(0.0, -0.5);
    #else
      vec2 place = vec2(clamp(uv.x * 0.5, 0.0, 0.5 - edge.x), uv.y), other = vec2(0.5, 0.0);
    #endif
      pixel = vec4(texture(_MainTex, place).rgb, texture(_MainTex, place + other).g) * color;
      pixel.a *= Shown(worldPosition);
    }
)";

const bool provided = [] {
  // Never freed, so the text stays valid for as long as the program runs.
  static const auto& text = *new std::string(ClippedToMasks(kPackedAlpha));
  Shader::Provide(text);
  return true;
}();

}  // namespace

MediaPlayer::MediaPlayer() : _texture(std::make_unique<VideoTexture>()) {}
MediaPlayer::~MediaPlayer() = default;

bool MediaPlayer::Open(std::string_view address, bool play) {
  // Resets the announcement and the texture, so that the new video is announced again and no old
  // picture stays on show.
  Close();
  _video = VideoPlayback::Open(address, [this](float seconds) { Follow(seconds); });
  // A video opened on a disabled player waits until OnEnable lets it go.
  _video->Hold(!IsActiveAndEnabled());
  if (play) Play();
  return _video->CanBePlayed();
}
void MediaPlayer::Close() {
  _video = nullptr;
  _isAnnounced = false;
  _texture->Clear();
}
void MediaPlayer::Play() {
  if (_video) _video->Play();
}
void MediaPlayer::Pause() {
  if (_video) _video->Pause();
}
void MediaPlayer::Stop() {
  Pause();
  if (_video) _video->Seek(0);
}
void MediaPlayer::SeekFast(double seconds) {
  const VideoInfo* const info = _video ? _video->Info() : nullptr;
  constexpr double kRounding = 1e-3;
  // The cast rounds down, and products can fall just short of a whole number: 0.29 seconds at 100
  // a second gives 28.999999999999996, which would be picture 28 without the small addition.
  // Before the info is there, the call does nothing.
  if (info) _video->Seek(static_cast<int64_t>(std::clamp(seconds, 0.0, 1e6) * info->frameRate + kRounding));
}

void MediaPlayer::Tell(MediaEvent event, MediaError error) {
  const Ref<MediaPlayer> self(this);
  Guarded([&] { Happened(self, event, error); });
}

void MediaPlayer::Follow(float seconds) {
  if (!IsActiveAndEnabled()) return;
  const Ref<MediaPlayer> self(this);
  // Listeners may close the player or open another video in it. This copy keeps the playback alive
  // to the end of the call, and comparing it with the member keeps its remaining events from being
  // told of the new one.
  const std::shared_ptr<VideoPlayback> video = _video;
  // Passed on in each call, so a changed property is heard without a setter.
  video->SetVolume(0, volume);
  const VideoPlayback::Changes changes = video->Advance(seconds, {.loop = loop});
  // Done before the events, so that a listener already finds the new picture.
  if (changes.hasNewPicture) _texture->Show(video->Picture(), *video->Info());
  const auto tell = [&](bool happened, MediaEvent event, MediaError error = MediaError::None) {
    if (happened && self && _video == video) Tell(event, error);  // a listener may have closed it
  };
  // True just once for each opened video: the exchange runs only when it is ready, and gives false
  // the first time.
  const bool isNew = video->IsReady() && !std::exchange(_isAnnounced, video->IsReady());
  tell(isNew, MediaEvent::MetaDataReady);
  tell(isNew, MediaEvent::FirstFrameReady);
  tell(changes.isDamaged, MediaEvent::Error, MediaError::DecodeFailed);
  tell(changes.hasFailed, MediaEvent::Error, MediaError::LoadFailed);
  tell(changes.hasStarted, MediaEvent::Started);
  tell(changes.rounds > 0 && !loop, MediaEvent::FinishedPlaying);
}

bool MediaPlayer::IsOpen() const { return _video && !_video->HasFailed(); }
bool MediaPlayer::IsPlaying() const { return _video && _video->IsPlaying(); }
int32_t MediaPlayer::Width() const {
  const VideoInfo* const info = _video ? _video->Info() : nullptr;
  // A picture 2048 wide with its alpha on the right counts as 1024.
  return info ? info->width / (fallbackHints.alphaPacking == AlphaPacking::LeftRight ? 2 : 1) : 0;
}
int32_t MediaPlayer::Height() const {
  const VideoInfo* const info = _video ? _video->Info() : nullptr;
  return info ? info->height / (fallbackHints.alphaPacking == AlphaPacking::TopBottom ? 2 : 1) : 0;
}
double MediaPlayer::Time() const { return _video ? _video->Time() : 0; }
double MediaPlayer::Duration() const { return _video ? _video->Length() : 0; }
int64_t MediaPlayer::DurationInFrames() const {
  const VideoInfo* const info = _video ? _video->Info() : nullptr;
  return info ? info->frameCount : 0;
}
std::shared_ptr<Texture> MediaPlayer::Picture() const { return _texture->HasPicture() ? _texture->Get() : nullptr; }

void MediaPlayer::OnEnable() {
  if (_video) _video->Hold(false);
}
void MediaPlayer::OnStart() {
  // A video that was opened before the start is kept, not replaced by `path`.
  if (opensByItself && !IsOpen() && !path.IsEmpty()) Open(path, playsByItself);
}
void MediaPlayer::OnDisable() {
  if (_video) _video->Hold(true);
}
void MediaPlayer::OnPause(bool paused) {
  if (_video) _video->Hold(paused);
}

void MediaDisplay::SetPlayer(Ref<MediaPlayer> player) {
  _player = std::move(player);
  MarkGeometryDirty();
}
void MediaDisplay::SetScaleMode(MediaScaleMode mode) {
  _scaleMode = mode;
  MarkGeometryDirty();
}
std::shared_ptr<Texture> MediaDisplay::MainTexture() const { return _player ? _player->Picture() : nullptr; }

namespace {

Vector2 SizeOf(const Ref<MediaPlayer>& player) {
  // Without a picture the size is zero, even if the meta data already tells one, so no quad is
  // made.
  if (!player || !player->Picture()) return {};
  return {static_cast<float>(player->Width()), static_cast<float>(player->Height())};
}

}  // namespace

void MediaDisplay::OnLateUpdate() {
  // The weak pointer doesn't keep an old texture alive; once that is gone it gives null, which
  // differs from any new picture.
  if (_shown != SizeOf(_player) || _picture.lock() != MainTexture()) MarkGeometryDirty();
}

void MediaDisplay::BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) {
  // Noted before the early return, or a closed video would mark the geometry dirty in every frame.
  _shown = SizeOf(_player);
  _picture = MainTexture();
  if (_shown.x <= 0 || _shown.y <= 0) return;
  Rect place = GetRectangle()->GetRect(), uv{0, 0, 1, 1};
  // The part of its width and of its height that a side has left when the other one fits.
  const float wide = place.width * _shown.y / std::max(place.height * _shown.x, 1e-6f);
  // For a square video in a rectangle of 200 by 100, `wide` is 2 and the part {1, 0.5}. Cropping
  // then shows the middle half of the video's height over the whole rectangle; fitting makes a
  // quad of 100 by 100, moved in by 50. Stretching uses neither. The small minimums keep an empty
  // rectangle from dividing by zero.
  const Vector2 part{std::min(wide, 1.0f), std::min(1 / std::max(wide, 1e-6f), 1.0f)};
  if (_scaleMode == MediaScaleMode::ScaleAndCrop) {
    uv = {(1 - part.x) / 2, (1 - part.y) / 2, part.x, part.y};
  } else if (_scaleMode == MediaScaleMode::ScaleToFit) {
    const Vector2 size{place.width * part.y, place.height * part.x};
    place = {place.x + (place.width - size.x) / 2, place.y + (place.height - size.y) / 2, size.x, size.y};
  }
  geometry->AddQuad(place, uv, ToColor32(GetColor() * Tint()));
}

}  // namespace Engine
