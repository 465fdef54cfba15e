/*
 * Decodes MP4 and WebM files with FFmpeg into pictures and blocks of sound. Construction opens the
 * container, picks one video stream, measures its length from the packets near the end, goes back
 * to the start and then opens the sound tracks. NextPicture and NextSound pull from their own
 * channels over one shared demuxer: whichever runs out of packets reads on and queues those that
 * belong to the others. A seek moves the demuxer and empties all channels. None of this is locked,
 * so one thread at a time may call a reader; only the stop flag may change meanwhile.
 */
#include "engine/video/file/video_reader.h"

#include <cmath>
#include <deque>
#include <thread>
#include <utility>

#include <fmt/format.h>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include "engine/core/exception.h"
#include "engine/core/handle.h"

namespace Engine {
namespace {

constexpr char kContainers[] = "mov,mp4,m4a,3gp,3g2,mj2,matroska,webm";
constexpr char kCodecs[] = "h264,hevc,mpeg4,vp8,vp9,av1,libdav1d,aac,mp3,mp3float,opus,vorbis,flac";
constexpr int kPieceOfFile = 1 << 16;
constexpr size_t kMostWaiting = 64 << 20;  // bytes of one track that wait while another one is decoded
constexpr int32_t kMostFailures = 1000;    // in reading, before the rest is given up
constexpr double kLongest = 24 * 3600;     // in seconds
constexpr double kMostStretch = 4;         // of pixels that aren't square

// FFmpeg's free functions take the address of a pointer and null it. Handles pass the pointer
// itself, so the local copy is what gets nulled.
template <class T, void (*Free)(T**)>
void FreeAt(T* object) {
  Free(&object);
}
using Packet = Handle<AVPacket, FreeAt<AVPacket, av_packet_free>>;
using Frame = Handle<AVFrame, FreeAt<AVFrame, av_frame_free>>;
using Codec = Handle<AVCodecContext, FreeAt<AVCodecContext, avcodec_free_context>>;

// The library may have replaced the buffer it was given, so the one that the context holds now is
// freed. Freeing the context alone would leave it behind.
void CloseIo(AVIOContext* io) {
  av_freep(&io->buffer);
  avio_context_free(&io);
}

// Fails whenever a demuxer wants to open a further file, so a film can't refer to anything outside
// its own stream.
int RefuseToOpen(AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) { return AVERROR(EPERM); }

/// Options by their names, as the library takes them.
struct Options {
  explicit Options(std::initializer_list<std::pair<const char*, std::string>> options) {
    for (const auto& [name, value] : options) av_dict_set(&all, name, value.c_str(), 0);
  }
  // A copy would free the same dictionary twice.
  Options(const Options&) = delete;
  ~Options() { av_dict_free(&all); }
  // Passed by address: the opening calls replace it with the options they didn't use, and the
  // destructor frees what is left.
  AVDictionary* all = nullptr;
};

// Turns a negative result into a FormatException with the library's own reason in brackets. Zero
// and positive results pass.
void Check(int result, std::string_view what) {
  if (result >= 0) return;
  char reason[AV_ERROR_MAX_STRING_SIZE] = {};
  av_strerror(result, reason, sizeof reason);
  throw FormatException(fmt::format("{} ({})", what, reason));
}

// One stream's decoder, with the compressed packets that were read while another stream was
// wanted. An empty queue means that `waiting` is 0.
struct Channel {
  AVStream* stream = nullptr;
  Codec codec;
  std::deque<Packet> packets;
  size_t waiting = 0;  // bytes in the packets
};
struct Track : Channel {
  // Allocated but not set up: the first converted frame decides the input form.
  Handle<SwrContext, FreeAt<SwrContext, swr_free>> converter{swr_alloc()};
  double end = 0;  // of what was decoded last
};

class Reader final : public VideoFile {
 public:
  Reader(StreamPtr file, const std::atomic<bool>& isStopped) : _file(std::move(file)), _isStopped(isStopped) {
    // Holds for the whole process, not just for this reader.
    av_log_set_level(AV_LOG_QUIET);
    OpenContainer();
    const int best = av_find_best_stream(_format.get(), AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    if (best < 0) throw FormatException("It has no pictures.");
    // Comes before the tracks, because it sets the begin that all times are counted from, and Go
    // needs the picture stream.
    OpenPictures(*_format->streams[best]);
    for (AVStream* stream : std::span(_format->streams, _format->nb_streams)) {
      // The demuxer then drops the packets of streams that nobody decodes.
      if (stream->index != best && !OpenTrack(*stream)) stream->discard = AVDISCARD_ALL;
    }
  }

  // After a seek it decodes from the key frame and drops pictures until the wanted number. If the
  // numbers jump over it, the picture before it is the one on show at that time, and the later one
  // is kept for the next call: wanted 10, decoded 8, 9, 11 gives 9, then 11.
  std::optional<VideoPicture> NextPicture() override {
    if (_next) return std::exchange(_next, std::nullopt);
    while (Frame frame = NextFrame(_pictures)) {
      VideoPicture picture = Describe(std::move(frame));
      if (!_isSeeking) return Finished(std::move(picture));
      if (picture.number < _wanted) {
        _before = std::move(picture);
        continue;
      }
      if (picture.number > _wanted && !_before && _from > 0) {  // the key frame that was found lies too late
        // The steps double and add up: a seek to 10 seconds tries 9, 7, 3 and then 0, where the
        // condition above ends the search.
        Go(_from - (_stepBack *= 2));
        continue;
      }
      _isSeeking = false;
      const auto before = std::exchange(_before, std::nullopt);
      if (picture.number == _wanted || !before) return Finished(std::move(picture));
      _next = Finished(std::move(picture));
      return Finished(*before);
    }
    _isSeeking = false;
    // The frames ran out before the wanted number, so the last one seen stands in for it.
    if (_before) return Finished(*std::exchange(_before, std::nullopt));
    return std::nullopt;
  }

  std::optional<VideoSound> NextSound(size_t index) override {
    Track& track = _tracks[index];
    const VideoInfo::Track& wanted = _info.tracks[index];
    while (const Frame frame = NextFrame(track)) {
      VideoSound sound{.time = TimeOf(*track.stream, frame->pts)};
      // The negated test also catches NAN, so a block without a usable time begins where the last
      // one ended.
      if (!(std::fabs(sound.time) < kLongest)) sound.time = track.end;
      Frame converted(av_frame_alloc());
      converted->format = AV_SAMPLE_FMT_FLT;
      converted->sample_rate = wanted.frequency;
      av_channel_layout_default(&converted->ch_layout, wanted.channels);
      // Fails when the frame no longer fits the form that the converter was set up for. Once
      // closed, it is set up anew from this frame; a second failure drops the block.
      if (swr_convert_frame(track.converter.get(), converted.get(), frame.get()) < 0) {
        swr_close(track.converter.get());  // the sound has another form from here on
        if (swr_convert_frame(track.converter.get(), converted.get(), frame.get()) < 0) {
          _isDamaged = true;
          continue;
        }
      }
      const auto* const samples = reinterpret_cast<const float*>(converted->data[0]);
      // Codecs fill their last block, which would delay the next round.
      const auto room = std::llround((_info.length - sound.time) * wanted.frequency);
      // With a length of 10 seconds, a block at 9.99 and 48000 Hz keeps 480 samples. One that
      // begins after the end has negative room and keeps none. An unknown length cuts nothing.
      const auto count = _info.length > 0 ? std::clamp(room, 0LL, static_cast<long long>(converted->nb_samples))
                                          : converted->nb_samples;
      sound.samples.assign(samples, samples + count * wanted.channels);
      track.end = sound.time + static_cast<double>(count) / wanted.frequency;
      // After a seek, blocks that end before the target are skipped. The one that spans it is
      // returned whole, so its time can be earlier than the target.
      if (track.end > _soundFrom && !sound.samples.empty()) return sound;
    }
    return std::nullopt;
  }

  // Only moves the reading position; the next calls do the decoding. Picture 50 at 25 a second
  // starts from the key frame at or before 2 seconds.
  void Seek(int64_t picture) override {
    _isSeeking = true;
    _wanted = picture;
    _soundFrom = static_cast<double>(picture) / _info.frameRate;
    _before.reset();
    _next.reset();
    // An earlier seek may have doubled it.
    _stepBack = 0.5;
    Go(_soundFrom);
  }

  const VideoInfo& Info() const override { return _info; }
  bool IsDamaged() const override { return _isDamaged; }

 private:
  // Called from C code, so no exception may leave it. Testing the flag here also ends long reads
  // inside the demuxer, and an empty read becomes the end of the file, since FFmpeg doesn't take 0
  // for it.
  static int Read(void* self, uint8_t* into, int size) {
    auto& reader = *static_cast<Reader*>(self);
    if (reader._isStopped) return AVERROR_EXIT;
    try {
      const size_t count = reader._file->Read({into, static_cast<size_t>(size)});
      return count > 0 ? static_cast<int>(count) : AVERROR_EOF;
    } catch (...) {
      return AVERROR(EIO);
    }
  }
  static int64_t Move(void* self, int64_t offset, int whence) {
    Stream& file = *static_cast<Reader*>(self)->_file;
    try {
      const int64_t length = file.Length();
      // A question for the length, which must not move the position. Otherwise only absolute
      // positions within the file are accepted.
      if (whence & AVSEEK_SIZE) return length;
      if ((whence & ~AVSEEK_FORCE) != SEEK_SET || offset < 0 || offset > length) return AVERROR(EINVAL);
      file.SetPosition(offset);
      return offset;
    } catch (...) {
      return AVERROR(EIO);
    }
  }

  void OpenContainer() {
    auto* const buffer = static_cast<uint8_t*>(av_malloc(kPieceOfFile));
    _io.reset(avio_alloc_context(buffer, kPieceOfFile, 0, this, &Read, nullptr, &Move));
    AVFormatContext* format = avformat_alloc_context();
    format->pb = _io.get();
    format->io_open = &RefuseToOpen;
    Options options{{"format_whitelist", kContainers}, {"codec_whitelist", kCodecs}, {"max_streams", "32"}};
    Check(avformat_open_input(&format, "", nullptr, &options.all), "It is no MP4 or WebM file.");  // frees it then
    // Owned only from here on, or a failed opening would free it twice.
    _format.reset(format);

    std::vector<AVDictionary*> ofStreams(format->nb_streams);
    for (AVDictionary*& each : ofStreams) av_dict_set_int(&each, "max_pixels", kMostPixels, 0);
    // The result is checked after the dictionaries are freed, because Check may throw.
    const int result = avformat_find_stream_info(format, ofStreams.data());
    for (AVDictionary*& each : ofStreams) av_dict_free(&each);
    Check(result, "It is damaged.");
  }

  // Throws when the codec is unknown or refused. For the pictures that ends the opening of the
  // file; OpenTrack catches it and goes on without the track.
  static void OpenCodec(Channel& channel, AVStream& stream, unsigned threads) {
    const AVCodec* const codec = avcodec_find_decoder(stream.codecpar->codec_id);
    if (!codec) throw FormatException("Nothing decodes it.");
    channel.stream = &stream;
    channel.codec.reset(avcodec_alloc_context3(codec));
    Check(avcodec_parameters_to_context(channel.codec.get(), stream.codecpar), "It is damaged.");
    // Tells the decoder in which unit the packets' timestamps count.
    channel.codec->pkt_timebase = stream.time_base;
    Options options{{"codec_whitelist", kCodecs},
                    {"threads", std::to_string(threads)},
                    {"max_pixels", std::to_string(kMostPixels)}};
    Check(avcodec_open2(channel.codec.get(), codec, &options.all), "Nothing decodes it.");
  }

  void OpenPictures(AVStream& stream) {
    // Half of the hardware's threads, from 1 to 4: 6 give 3, 16 give 4, and an unknown number,
    // reported as 0, gives 1.
    OpenCodec(_pictures, stream, std::clamp(std::thread::hardware_concurrency() / 2, 1U, 4U));
    SetShape(stream);
    // Tested after SetShape, which can enlarge the size, and in 64 bits, so that the product can't
    // overflow.
    if (_info.width <= 0 || _info.height <= 0 || int64_t{_info.width} * _info.height > kMostPixels) {
      throw FormatException("Its pictures are too large.");
    }
    const double rate = av_q2d(av_guess_frame_rate(_format.get(), &stream, nullptr));
    // An unknown rate comes as 0 and leaves the default in place. The rate is a divisor later, so
    // it must not be 0.
    if (rate > 0.01 && rate < 1000) _info.frameRate = rate;
    if (stream.start_time != AV_NOPTS_VALUE) _begin = static_cast<double>(stream.start_time) * av_q2d(stream.time_base);
    SetLength(stream);
  }

  /// Applies what the file says about turning its pictures, and about pixels that aren't square.
  void SetShape(AVStream& stream) {
    _info.width = stream.codecpar->width;
    _info.height = stream.codecpar->height;
    const double stretch = av_q2d(av_guess_sample_aspect_ratio(_format.get(), &stream, nullptr));
    // The shape is corrected by enlarging one side, never by shrinking: 720 by 576 with pixels of
    // 16:15 becomes 768 wide, 720 by 480 with 8:9 becomes 540 high. An unknown ratio is 0 and
    // passes neither test.
    if (stretch > 1 && stretch < kMostStretch) _info.width = static_cast<int32_t>(std::lround(_info.width * stretch));
    if (stretch < 1 && stretch > 1 / kMostStretch) {
      _info.height = static_cast<int32_t>(std::lround(_info.height / stretch));
    }
    const uint8_t* const data = av_stream_get_side_data(&stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
    if (!data) return;
    const std::span matrix(reinterpret_cast<const int32_t*>(data), 9);
    const auto sign = [&](size_t i) { return matrix[i] < 0 ? -1.f : 1.f; };
    // Only signs are kept, so any turn snaps to quarters. When entry 1 outweighs entry 0 the
    // picture lies on its side: entries 0, 65536, 0, -65536 give the turn {0, 1, -1, 0}, and 1920
    // by 1080 becomes 1080 by 1920. The 64 bits are for the smallest int32_t, whose absolute value
    // doesn't fit 32.
    if (std::abs(int64_t{matrix[1]}) > std::abs(int64_t{matrix[0]})) {
      _info.turn = {0, sign(1), sign(3), 0};
      std::swap(_info.width, _info.height);
    } else {
      _info.turn = {sign(0), 0, 0, sign(4)};
    }
  }

  /// Looks for the end of the last picture. The header may tell that of the sound, or count pictures that aren't shown.
  void SetLength(const AVStream& pictures) {
    // A missing duration is a huge negative number, so it loses against a known one; if both are
    // missing, nothing is told.
    const double told = std::max(static_cast<double>(pictures.duration) * av_q2d(pictures.time_base),
                                 static_cast<double>(_format->duration) / AV_TIME_BASE);
    const bool isTold = told > 0 && told < kLongest;
    if (isTold) _latest = told + 1;
    double last = 0;  // the end of all that the file has
    // Seeking far beyond the end lands on the last key frame, and from there packets are read
    // without being decoded. They come in decoding order, so the maximum is taken and not the last
    // one.
    for (Go(kLongest); !_isAtEnd;) {
      const Packet packet = ReadPacket();
      if (!packet || (packet->flags & AV_PKT_FLAG_DISCARD)) continue;
      const AVStream& stream = *_format->streams[packet->stream_index];
      const double end = EndOf(stream, TimeOf(stream, packet->pts), packet->duration);
      // Also skips packets without a timestamp, whose end is NAN.
      if (!(end < _latest)) continue;
      last = std::max(last, end);
      if (&stream == &pictures) _info.length = std::max(_info.length, end);
    }
    // Back to the start, which also clears the end that the loop has reached.
    Go(0);
    // The packets stop more than a second before the told length: with a begin of 0, told 60 and
    // found 58.5 counts as damaged.
    if (isTold && _begin + last + 1 < told) _isDamaged = true;
    if (isTold && _info.length == 0) _info.length = told;
    _info.frameCount = std::llround(_info.length * _info.frameRate);
  }

  bool OpenTrack(AVStream& stream) {
    const AVCodecParameters& format = *stream.codecpar;
    if (format.codec_type != AVMEDIA_TYPE_AUDIO || _tracks.size() == kMostTracks) return false;
    if (format.sample_rate < 4000 || format.sample_rate > 192000 || format.ch_layout.nb_channels < 1) return false;
    Track track;
    try {
      OpenCodec(track, stream, 1);
    } catch (const FormatException&) {
      _isDamaged = true;
      return false;
    }
    _tracks.push_back(std::move(track));
    // Both lists grow together, as NextSound uses one index for both. More than two channels are
    // mixed down to two.
    _info.tracks.push_back({std::min(format.ch_layout.nb_channels, 2), format.sample_rate});
    return true;
  }

  /// Goes to the last key frame before a time.
  void Go(double time) {
    _from = std::max(time, 0.0);
    // Adds the begin back, as the file's own timestamps count from there: 2 seconds with a begin
    // of 0.5 and units of a millisecond become 2500.
    const auto target = static_cast<int64_t>((_from + _begin) / av_q2d(_pictures.stream->time_base));
    if (av_seek_frame(_format.get(), _pictures.stream->index, target, AVSEEK_FLAG_BACKWARD) < 0) _isDamaged = true;
    Restart(_pictures);
    for (Track& track : _tracks) {
      Restart(track);
      // The fallback time for a first block without a timestamp.
      track.end = _from;
    }
    _last.reset();
    _isAtEnd = false;
    _failures = 0;
  }
  static void Restart(Channel& channel) {
    // Drops frames from the old place, and lets a decoder that was drained at the end take packets
    // again.
    avcodec_flush_buffers(channel.codec.get());
    channel.packets.clear();
    channel.waiting = 0;
  }

  Channel* ChannelOf(int stream) {
    if (_pictures.stream->index == stream) return &_pictures;
    const auto track = std::ranges::find(_tracks, stream, [](const Track& each) { return each.stream->index; });
    return track == _tracks.end() ? nullptr : &*track;
  }

  /// None at the end of the film, and where it can't be read.
  Packet ReadPacket() {
    Packet packet(av_packet_alloc());
    const int result = av_read_frame(_format.get(), packet.get());
    if (result >= 0) return packet;
    _isDamaged = _isDamaged || (result != AVERROR_EOF && !_isStopped);
    // A failed read isn't the end at once: callers loop and try what follows, until the failures
    // since the last Go reach the limit. A stop counts as the end, so that those loops finish.
    _isAtEnd = result == AVERROR_EOF || _isStopped || ++_failures == kMostFailures;
    return nullptr;
  }

  /// None at the end of the film.
  Packet NextPacket(Channel& channel) {
    while (channel.packets.empty() && !_isAtEnd) {
      Packet packet = ReadPacket();
      Channel* const owner = packet ? ChannelOf(packet->stream_index) : nullptr;
      // Keeps memory bounded when nobody fetches a track: its further packets are dropped. The
      // channel that asks is empty here, so it never loses one.
      if (!owner || owner->waiting > kMostWaiting) continue;
      owner->waiting += static_cast<size_t>(packet->size);
      owner->packets.push_back(std::move(packet));
    }
    if (channel.packets.empty()) return nullptr;
    Packet packet = std::move(channel.packets.front());
    channel.packets.pop_front();
    channel.waiting -= static_cast<size_t>(packet->size);
    return packet;
  }

  // Asks the decoder first and feeds it only when it has no frame ready. At the end of the film
  // NextPacket gives none, and sending that makes the decoder hand out the frames it still holds,
  // until it reports the end.
  Frame NextFrame(Channel& channel) {
    Frame frame(av_frame_alloc());
    while (!_isStopped) {
      const int result = avcodec_receive_frame(channel.codec.get(), frame.get());
      if (result == AVERROR_EOF) break;
      if (result == 0) {
        _isDamaged = _isDamaged || frame->decode_error_flags != 0;
        return frame;
      }
      const Packet packet = NextPacket(channel);
      // EAGAIN is no error: the decoder just wants another packet.
      _isDamaged = _isDamaged || result != AVERROR(EAGAIN);
      if (avcodec_send_packet(channel.codec.get(), packet.get()) == 0) continue;
      _isDamaged = true;
      // A refused packet is skipped, but a refused null would come again in each round.
      if (!packet) break;
    }
    return nullptr;
  }

  double TimeOf(const AVStream& stream, int64_t timestamp) const {
    // Comparisons with NAN are false, and the callers' tests are written so that this leads to
    // their fallbacks.
    if (timestamp == AV_NOPTS_VALUE) return NAN;
    return static_cast<double>(timestamp) * av_q2d(stream.time_base) - _begin;
  }

  /// The end of what begins at a time and lasts for so many of its stream's units, as far as the file knows them.
  double EndOf(const AVStream& stream, double time, int64_t duration) const {
    // An unknown duration is 0 and counts as one picture, 0.04 seconds at 25 a second.
    return time + std::max(static_cast<double>(duration) * av_q2d(stream.time_base), 1 / _info.frameRate);
  }

  VideoPicture Describe(Frame frame) {
    double time = TimeOf(*_pictures.stream, frame->best_effort_timestamp);
    // Times must grow and stay below the latest one; a first picture may lie up to a second before
    // 0. Others, NAN among them, are put one picture after the last: after 2.00 at 25 a second
    // comes 2.04, number 51.
    const bool isPlausible = time > _last.value_or(-1) && time < _latest;
    if (!isPlausible) time = _last ? *_last + 1 / _info.frameRate : _from;
    _last = time;
    const double end = std::min(EndOf(*_pictures.stream, time, frame->pkt_duration), _latest);
    return {.number = std::llround(time * _info.frameRate), .time = time, .end = end, .planes = std::move(frame)};
  }

  /// Nearly all films have their planes as we want them.
  VideoPicture Finished(VideoPicture picture) {
    // Clamped only on the way out, since NextPicture compares the numbers as they were.
    picture.number = std::max(picture.number, int64_t{0});
    picture.time = std::max(picture.time, 0.0);
    const AVFrame& planes = *picture.planes;
    if (planes.format == AV_PIX_FMT_YUV420P || planes.format == AV_PIX_FMT_YUVJ420P) return picture;
    const auto format = static_cast<AVPixelFormat>(planes.format);
    // Returns the old scaler if it still fits and frees it otherwise, so the handle must let go of
    // it first.
    SwsContext* const scaler = sws_getCachedContext(
        _scaler.release(), planes.width, planes.height, format, planes.width, planes.height, AV_PIX_FMT_YUV420P,
        SWS_BILINEAR, nullptr, nullptr, nullptr);
    _scaler.reset(scaler);
    Frame converted(av_frame_alloc());
    Check(scaler ? sws_scale_frame(scaler, converted.get(), &planes) : AVERROR(EINVAL), "Its colours can't be read.");
    converted->colorspace = planes.colorspace;
    picture.planes = std::move(converted);
    return picture;
  }

  VideoInfo _info;
  bool _isDamaged = false;
  const StreamPtr _file;
  // Only a reference: the flag must outlive the reader.
  const std::atomic<bool>& _isStopped;
  // Declared before the format, which is therefore destroyed first, while what it reads through
  // still exists.
  Handle<AVIOContext, CloseIo> _io;
  Handle<AVFormatContext, FreeAt<AVFormatContext, avformat_close_input>> _format;
  Handle<SwsContext, sws_freeContext> _scaler;
  Channel _pictures;
  std::vector<Track> _tracks;
  double _begin = 0;          // the first picture's time in the file
  double _latest = kLongest;  // what comes later is damaged
  bool _isAtEnd = false;
  int32_t _failures = 0;
  std::optional<double> _last;  // the time of the last picture

  // True from the start with 0 wanted, so the first call behaves as after Seek(0).
  bool _isSeeking = true;
  int64_t _wanted = 0;
  double _soundFrom = 0;
  double _from = 0;  // where reading began
  double _stepBack = 0.5;
  std::optional<VideoPicture> _before;  // the last one before the wanted
  std::optional<VideoPicture> _next;
};

}  // namespace
}  // namespace Engine

// The caller owns the result. Throws FormatException for a file that can't be played.
Engine::VideoFile* OpenVideoFile(const Engine::StreamPtr& file, const std::atomic<bool>& isStopped) {
  return new Engine::Reader(file, isStopped);
}
