#pragma once

#include "engine/core/event.h"
#include "engine/ui/graphic.h"

namespace Engine {

class MediaPlayer;
class VideoPlayback;
class VideoTexture;

enum class MediaEvent { MetaDataReady, FirstFrameReady, Started, FinishedPlaying, Error };
enum class MediaError { None, LoadFailed, DecodeFailed };

/// Whether a video has parts that one can look through.
enum class MediaTransparency { Opaque, Transparent };
/// Where a transparent video keeps its alpha. `LeftRight` has the colours in the left half of the picture.
enum class AlphaPacking { None, TopBottom, LeftRight };
/// How a video holds the pictures for two eyes.
enum class StereoPacking { None, TopBottom, LeftRight };

/// What a video is, for files that don't say it themselves.
struct MediaHints {
  REFLECT(struct)
  MediaTransparency transparency = MediaTransparency::Opaque;
  AlphaPacking alphaPacking = AlphaPacking::None;
  StereoPacking stereoPacking = StereoPacking::None;
};

/// Plays videos for widgets. A `MediaDisplay` shows it.
///
///     player.Happened += (film, what, error) => { if (what == MediaEvent.FinishedPlaying) Close(); };
///     if (!player.Open(path, play: true)) ...
class MediaPlayer : public Component {
  REFLECT()
 public:
  MediaPlayer();
  ~MediaPlayer() override;

  PROPERTY Text path;  ///< What `opensByItself` opens.
  PROPERTY bool opensByItself = true;
  PROPERTY bool playsByItself = true;
  PROPERTY bool loop = false;
  PROPERTY float volume = 1;
  PROPERTY MediaHints fallbackHints;

  /// Opens a file or a URL, and closes what was open. Gives false when nothing can be played there; of an address on the
  /// web only `Happened` tells that. The events come in later frames.
  bool Open(std::string_view path, bool play = true);
  void Close();
  void Play();  ///< Starts the video, or lets it go on. One that has ended begins anew.
  void Pause();
  void Stop();                    ///< Pauses the video at its beginning.
  void SeekFast(double seconds);  ///< Goes to the picture at this time, which is seen as soon as it is decoded.

  PROPERTY bool IsOpen() const;
  PROPERTY bool IsPlaying() const;
  PROPERTY int32_t
  Width() const;  ///< In pixels, without the half that holds the alpha; 0 before the meta data is ready.
  PROPERTY int32_t Height() const;   ///< In pixels.
  PROPERTY double Time() const;      ///< In seconds.
  PROPERTY double Duration() const;  ///< In seconds.
  PROPERTY int64_t DurationInFrames() const;
  PROPERTY std::shared_ptr<Texture> Picture() const;  ///< The current picture, or none before the first.

  /// Raised with the player, with what happened to it, and with what went wrong. A video that loops doesn't finish.
  Event<Ref<MediaPlayer>, MediaEvent, MediaError> Happened;
  void RemoveAllListeners() { Happened.Take(); }

 protected:
  void OnEnable() override;
  void OnStart() override;
  void OnDisable() override;
  void OnPause(bool paused) override;

 private:
  void Follow(float seconds);
  void Tell(MediaEvent event, MediaError error = MediaError::None);

  bool _isAnnounced = false;
  std::shared_ptr<VideoPlayback> _video;
  std::unique_ptr<VideoTexture> _texture;
};

/// How a display shows a video of another shape: out of proportion, covering the rectangle, or wholly inside it.
enum class MediaScaleMode { StretchToFill, ScaleAndCrop, ScaleToFit };

/// Shows a media player on a canvas. A transparent video needs a material that joins its halves, with the shader
/// "Video/PackedAlpha". Its keyword TOP_BOTTOM is for videos that have the colours in the upper half.
class MediaDisplay : public Graphic {
  REFLECT()
 public:
  PROPERTY const Ref<MediaPlayer>& Player() const { return _player; }
  void SetPlayer(Ref<MediaPlayer> player);
  PROPERTY MediaScaleMode ScaleMode() const { return _scaleMode; }
  void SetScaleMode(MediaScaleMode mode);
  PROPERTY std::shared_ptr<Texture> MainTexture() const override;

 protected:
  void OnLateUpdate() override;
  void BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) override;

 private:
  MARK(Stored) Ref<MediaPlayer> _player;
  MARK(Stored) MediaScaleMode _scaleMode = MediaScaleMode::ScaleToFit;
  // What the triangles were made for:
  Vector2 _shown;  // the size of the video, or none before its first picture
  std::weak_ptr<Texture> _picture;
};

}  // namespace Engine
