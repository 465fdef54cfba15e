#pragma once

#include "engine/core/event.h"
#include "engine/drawing/camera.h"

namespace Engine {

class VideoPlayback;
class VideoTexture;

/// Where a video's picture goes. The planes lie behind everything that the camera draws, and before it.
enum class VideoTarget { FarPlane, NearPlane, Texture };

/// How a video fits a picture of another shape. `Horizontal` gives it the picture's width and `Vertical` its height, in
/// the video's own proportions. `Cover` takes the larger of the two, so nothing of the picture stays free.
enum class VideoFit { Horizontal, Vertical, Cover };

/// Plays a video file with its sound: behind a scene, before it, or into a texture.
///
///     player.Source = path;
///     player.Prepared += film => film.Play();
///     player.Prepare();
///
/// A file is opened and decoded on other threads. All events are raised in a later frame than the call that leads to them.
/// A file that can't be played costs one line in the log, and then nothing happens any more. A video keeps real time,
/// whatever the time scale, and stands still while its player is inactive.
class VideoPlayer : public Component {
  REFLECT()
 public:
  VideoPlayer();
  ~VideoPlayer() override;

  PROPERTY const Text& Source() const { return _source; }  ///< The path of a file, or a URL.
  void SetSource(Text source);  ///< Stops the video that played before, unless the source is the same.
  PROPERTY bool loop = false;
  PROPERTY bool playOnCreate = true;  ///< Whether the video starts with the player's first frame.
  /// Whether the video's time begins only when its first picture can be shown. Otherwise it begins with `Play`, and what
  /// can't be decoded in time is left out.
  PROPERTY bool waitsForFirstFrame = true;

  PROPERTY VideoTarget target = VideoTarget::FarPlane;
  PROPERTY Ref<Camera> camera;  ///< The camera for the planes. Without one, nothing is seen.
  PROPERTY VideoFit fit = VideoFit::Horizontal;
  /// Receives the picture when `target` says so. Without one, that is a texture of the player's own, which is there from
  /// the begin and takes the video's size. It may also be handed to another player.
  PROPERTY std::shared_ptr<RenderTexture> TargetTexture() const;
  void SetTargetTexture(std::shared_ptr<RenderTexture> texture);
  /// The current picture, or none before the first.
  PROPERTY std::shared_ptr<Texture> Picture() const;

  /// Opens the file and decodes its first picture, so that `Play` starts without a wait. `Prepared` follows each call.
  void Prepare();
  PROPERTY bool IsPrepared() const;
  /// Starts the video, or lets it go on. An unprepared one is prepared first; one that has ended begins anew.
  void Play();
  void Pause();
  void Stop();  ///< Ends the video and closes its file.
  PROPERTY bool IsPlaying() const;

  PROPERTY double Time() const;    ///< The place in the video, in seconds.
  PROPERTY double Length() const;  ///< In seconds; 0 before the video is prepared.
  /// The video's length in pictures. One that stands for longer than the others counts as several.
  PROPERTY int64_t FrameCount() const;
  /// The number of the picture that is shown, from 0. It grows as pictures are decoded.
  PROPERTY int64_t Frame() const;
  /// Goes to another picture, also while the video is paused. `Frame` gives the new number at once. Before the video is
  /// open, it sets where that begins.
  void SetFrame(int64_t frame);

  PROPERTY int32_t TrackCount() const;  ///< The number of sound tracks; 0 before the video is prepared.
  float TrackVolume(int32_t track) const;
  /// Sets a volume from 0 to 1, also before the video is prepared. At first only the first track is heard.
  void SetTrackVolume(int32_t track, float volume);

  Event<Ref<VideoPlayer>> Prepared;
  Event<Ref<VideoPlayer>> Started;  ///< Raised each time when the video begins to move, also after a pause.
  /// Raised at the end of each round of a video that loops, and once at the end of another, which then stops.
  Event<Ref<VideoPlayer>> LoopPointReached;

 protected:
  void OnEnable() override;
  void OnStart() override;
  void OnDisable() override;
  void OnPause(bool paused) override;

 private:
  static void DrawAll(Ref<Camera> camera, CameraPlane plane);
  void Open();
  void Follow(float seconds);

  MARK(Stored) Text _source;
  std::vector<float> _volumes;
  int64_t _firstFrame = 0;
  bool _isAwaited = false;  // by those who listen to `Prepared`
  std::shared_ptr<VideoPlayback> _video;
  std::unique_ptr<VideoTexture> _texture;
  std::shared_ptr<RenderTexture> _targetTexture;
};

}  // namespace Engine
