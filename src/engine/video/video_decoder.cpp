/*
 * Opens a film from a file or the web and decodes it on workers, a short stretch ahead of its
 * reader. Both sides share one `Work`: its mutex guards the queues, and `changed` wakes a blocked
 * reader after each step. `Work::Open` gets the stream, opens the film and goes over into `Run`,
 * which ends when enough waits, on a failure or on closing. Reads that find a queue running low
 * post `Run` again. After the last picture the worker seeks to picture 0 and counts `_round` up,
 * so a queue may hold more than one round.
 */
#include "engine/video/video_decoder.h"

#include <condition_variable>
#include <deque>

#include "engine/application/app.h"
#include "engine/files/atomic_file.h"
#include "engine/files/files.h"
#include "engine/tasks/workers.h"
#include "engine/web/http_client.h"
#include "engine/web/local_url.h"
#include "engine/web/url.h"

namespace Engine {
namespace {

constexpr size_t kPicturesAhead = 6;
constexpr double kSoundAhead = 1;  // in seconds

/// A file without a name, which goes with the last who has it open.
StreamPtr MakeNamelessFile() {
  static std::atomic<int> count = 0;
  const Text path = fmt::format("{}/film-{}", App::TemporaryCachePath(), ++count);
  Files::CreateParent(path);
  StreamPtr file = Files::Open(path, Files::Mode::Create, Files::Access::ReadWrite);
  Files::DeleteFile(path);
  return file;
}

StreamPtr OpenLocal(const Text& source) {
  constexpr std::string_view kFile = "file://";
  std::string_view path = source.View();
  if (path.starts_with(kFile) && Files::FileExists(path.substr(kFile.size()))) path.remove_prefix(kFile.size());
  if (!LocalUrl::Is(path)) return Files::Open(path, Files::Mode::Existing, Files::Access::Read);
  if (StreamPtr inPlace = LocalUrl::Open(path)) return inPlace;
  StreamPtr file = MakeNamelessFile();
  LocalUrl::Read(path, [&](std::span<const uint8_t> piece) { file->Write(piece); });
  file->SetPosition(0);
  return file;
}

Delegate<Text(Text)>& Keeper() {
  static auto& keeper = *new Delegate<Text(Text)>();
  return keeper;
}

constexpr size_t kLargestFilm = size_t{1} << 30;  // of those that are downloaded

/// Goes on on a worker. With a place, the film stays there.
Task<StreamPtr> Download(Text url, Text place, CancelToken token) {
  const HttpClient client;
  const HttpResponsePtr response = co_await client.Send({HttpMethod::Get, url}, HttpClient::Completion::Headers, token);
  co_await Workers::Enter{};
  // `Read` takes no token, so a cancelled download is ended by disposing the response under it.
  const auto ending = token.Register([response] { response->Dispose(); });
  response->Head().ThrowUnlessSuccess();
  const auto write = [&](Stream& file) {
    std::vector<uint8_t> piece(1 << 16);
    for (size_t total = 0; const size_t count = response->Read(piece); file.Write({piece.data(), count})) {
      // Stands before the write, which is the loop's last part, so the piece that crosses the
      // limit never reaches the file.
      if ((total += count) > kLargestFilm) throw HttpRequestException("The film is larger than 1 GiB.");
    }
  };
  if (place != nullptr) {
    Files::CreateParent(place);
    AtomicFile kept(place);
    write(kept.Content());
    kept.Commit();
    co_return Files::Open(place, Files::Mode::Existing, Files::Access::Read);
  }
  StreamPtr file = MakeNamelessFile();
  write(*file);
  file->SetPosition(0);
  co_return file;
}

}  // namespace

class VideoDecoder::Work : public std::enable_shared_from_this<Work> {
 public:
  struct Track {
    std::deque<VideoSound> sounds;
    bool hasEnded = false;  // in this round

    double Waiting() const { return sounds.empty() ? 0 : sounds.back().time - sounds.front().time; }
  };

  // Static, with `self` by value: the coroutine holds the work until opening is over, even if the
  // decoder is gone by then.
  static Task<> Open(std::shared_ptr<Work> self, Text source) {
    const Text place = Url::IsOnWeb(source) && Keeper() ? Keeper()(source) : nullptr;
    co_await Workers::Enter{};
    try {
      const bool isHere = !Url::IsOnWeb(source) || Files::FileExists(place);
      const StreamPtr stream = isHere ? OpenLocal(place == nullptr ? source : place)
                                      : co_await Download(source, place, self->closing.Token());
      self->_file = VideoFile::Open(stream, self->isClosed);
      std::lock_guard lock(self->mutex);
      self->tracks.resize(self->_file->Info().tracks.size());
      self->info = self->_file->Info();
    } catch (...) {
      // Unwinding has already released the lock above, so `Fail` can take it.
      self->Fail(CurrentError()->Message());
    }
    self->changed.notify_all();
    self->Run();
  }

  /// Decodes until enough waits.
  void Run() {
    std::unique_lock lock(mutex);
    while (!isClosed && failure == nullptr && Step(lock)) changed.notify_all();
    isRunning = false;
    changed.notify_all();
  }

  // Needs the mutex held. `isRunning` lets only one `Run` exist at a time, which keeps `_file` to
  // a single thread.
  void WakeFor(bool isWanted) {
    if (!isWanted || isRunning) return;
    isRunning = true;
    Workers::Post([self = shared_from_this()] { self->Run(); });
  }

  void Fail(Text reason) {
    std::lock_guard lock(mutex);
    // A null text means no failure, so an error without a message gets one here; otherwise waiting
    // readers would never wake.
    failure = reason == nullptr ? Text("It can't be read.") : std::move(reason);
  }

  std::atomic<bool> isClosed = false;
  const CancelSource closing;

  std::mutex mutex;  // for all below
  std::condition_variable changed;
  std::optional<VideoInfo> info;
  Text failure;
  bool isDamaged = false;
  // True from the start, because `Open` itself goes over into `Run`; calls before that must not
  // post another.
  bool isRunning = true;
  std::optional<int64_t> sought;
  std::deque<VideoPicture> pictures;
  std::vector<Track> tracks;

 private:
  /// Calls `decode` without the lock. False when its result isn't wanted any more.
  template <class F>
  bool Decode(std::unique_lock<std::mutex>& lock, F decode) {
    // Readers can take what waits, or seek, while this step decodes, so the state is looked at
    // anew after locking.
    lock.unlock();
    ErrorPtr error;
    try {
      decode();
    } catch (...) {
      error = CurrentError();
    }
    lock.lock();
    if (error) failure = error->Message();
    isDamaged = isDamaged || _file->IsDamaged();
    // A seek that came meanwhile has emptied the queues, and what was decoded before it must not
    // get into them.
    return !error && !sought && !isClosed;
  }

  /// False when there is nothing to do.
  bool Step(std::unique_lock<std::mutex>& lock) {
    if (sought) {
      // Emptied before the lock is let go, so that a newer seek during this one is noticed.
      const int64_t picture = *std::exchange(sought, std::nullopt);
      _round = 0;
      return Begin(lock, picture);
    }
    if (!_haveEnded && pictures.size() < kPicturesAhead) {
      std::optional<VideoPicture> picture;
      if (!Decode(lock, [&] { picture = _file->NextPicture(); })) return true;
      if (picture) {
        picture->round = _round;
        _end = picture->end;
        pictures.push_back(std::move(*picture));
      } else if (_end > 0) {
        _haveEnded = true;
      } else {
        // Without a picture the round has no length, and beginning anew would go on for ever.
        failure = "None of its pictures can be decoded.";
      }
      return true;
    }
    bool areAllEnded = _haveEnded;
    for (size_t i = 0; i < tracks.size(); ++i) {
      Track& track = tracks[i];
      if (track.hasEnded) continue;
      areAllEnded = false;
      // Once the pictures have ended, each track is decoded up to `_end` however much waits, since
      // the next round can't begin before.
      if (!_haveEnded && track.Waiting() >= kSoundAhead) continue;
      std::optional<VideoSound> sound;
      if (!Decode(lock, [&] { sound = _file->NextSound(i); })) return true;
      // Sound beyond the last picture is left out: with `_end` at 10 s, a piece that starts at
      // 10.01 s ends the track.
      if (!sound || (_haveEnded && sound->time >= _end)) {
        track.hasEnded = true;
      } else {
        sound->round = _round;
        track.sounds.push_back(std::move(*sound));
      }
      return true;
    }
    if (!areAllEnded) return false;
    // The empty piece marks the end of the round for the reader, so it needs `_round` before that
    // is counted up.
    for (Track& track : tracks) track.sounds.push_back({.time = _end, .round = _round});
    ++_round;
    return Begin(lock, 0);
  }

  bool Begin(std::unique_lock<std::mutex>& lock, int64_t picture) {
    _end = 0;
    _haveEnded = false;
    for (Track& track : tracks) track.hasEnded = false;
    Decode(lock, [&] { _file->Seek(picture); });
    return true;
  }

  // Only for the one who runs.
  std::unique_ptr<VideoFile> _file;
  int32_t _round = 0;
  double _end = 0;          // of the pictures so far
  bool _haveEnded = false;  // the pictures of this round
};

void VideoDecoder::SetKeeper(Delegate<Text(Text)> keeper) { Keeper() = std::move(keeper); }

VideoDecoder::VideoDecoder(Text source) : _work(std::make_shared<Work>()) {
  Forget(Work::Open(_work, std::move(source)));
}
VideoDecoder::~VideoDecoder() {
  _work->isClosed = true;
  _work->closing.Cancel();
  Workers::Post([work = std::move(_work)] {});  // closing takes a while
}

const VideoInfo* VideoDecoder::Info(bool waits) {
  std::unique_lock lock(_work->mutex);
  if (waits) _work->changed.wait(lock, [&] { return _work->info || _work->failure != nullptr; });
  // Set once and not changed afterwards, so the pointer may be used without the lock.
  return _work->info ? &*_work->info : nullptr;
}
Text VideoDecoder::Failure() const {
  std::lock_guard lock(_work->mutex);
  return _work->failure;
}
bool VideoDecoder::IsDamaged() const {
  std::lock_guard lock(_work->mutex);
  return _work->isDamaged;
}

// The pointer holds until `Take` or `Seek`, as adding at the back of a deque leaves references to
// its elements valid. Decoding goes on once 3 of the 6 pictures are left.
const VideoPicture* VideoDecoder::Next(bool waits) {
  std::unique_lock lock(_work->mutex);
  const auto& pictures = _work->pictures;
  _work->WakeFor(pictures.size() <= kPicturesAhead / 2);
  if (waits) _work->changed.wait(lock, [&] { return !pictures.empty() || _work->failure != nullptr; });
  return pictures.empty() ? nullptr : &pictures.front();
}
VideoPicture VideoDecoder::Take() {
  std::lock_guard lock(_work->mutex);
  VideoPicture picture = std::move(_work->pictures.front());
  _work->pictures.pop_front();
  return picture;
}

const VideoSound* VideoDecoder::NextSound(size_t index, bool waits) {
  std::unique_lock lock(_work->mutex);
  const Work::Track& track = _work->tracks[index];
  _work->WakeFor(!track.hasEnded && track.Waiting() < kSoundAhead / 2);
  if (waits) {
    // `hasEnded` has to end the wait. The end mark comes only after the last picture is decoded,
    // and with 6 pictures waiting the worker rests until the caller, blocked here, takes some.
    _work->changed.wait(lock, [&] { return !track.sounds.empty() || track.hasEnded || _work->failure != nullptr; });
  }
  return track.sounds.empty() ? nullptr : &track.sounds.front();
}
void VideoDecoder::DropSound(size_t index) {
  std::lock_guard lock(_work->mutex);
  _work->tracks[index].sounds.pop_front();
}

void VideoDecoder::Seek(int64_t picture) {
  std::lock_guard lock(_work->mutex);
  _work->sought = picture;
  _work->pictures.clear();
  // `hasEnded` is cleared here and not just by the worker, or `NextSound` would give up before the
  // sound of the new place is there.
  for (Work::Track& track : _work->tracks) {
    track.sounds.clear();
    track.hasEnded = false;
  }
  _work->WakeFor(true);
}

}  // namespace Engine
