/*
 * Lets either side use the other's streams. A hot stream goes out as a `HotStream`, which enters
 * the domain and calls the hot methods by name. A host's stream comes in as a proxy of the class
 * in `kHostStream`, whose native methods forward to the stream behind it with the domain unlocked.
 * A stream that returns to its own side is unwrapped, so wrappers don't pile up.
 */
#include "engine/files/stream.h"
#include "engine/hot/border/crossing.h"

/// Streams both ways.
namespace Engine::Hot {
namespace {

constexpr std::string_view kStream = "System.IO.Stream";
constexpr std::string_view kHostStream = "Border.HostStream";

/// A stream of hot code in the host's hands.
class HotStream final : public Stream {
 public:
  HotStream(Runtime& runtime, Object& stream)
      : _runtime(runtime.shared_from_this()), _stream(runtime.guests->InstanceOf(stream)) {}

  /// Null in other domains.
  Object* In(Runtime& runtime) const { return _runtime.get() == &runtime ? runtime.guests->Behind(_stream) : nullptr; }

  bool CanRead() const override { return Ask<bool>("get_CanRead"); }
  bool CanWrite() const override { return Ask<bool>("get_CanWrite"); }
  bool CanSeek() const override { return Ask<bool>("get_CanSeek"); }
  int64_t Position() const override { return Ask<int64_t>("get_Position"); }
  void SetPosition(int64_t position) override { Ask<void>("set_Position", position); }
  int64_t Length() const override { return Ask<int64_t>("get_Length"); }
  void SetLength(int64_t length) override { Ask<void>("SetLength", length); }
  void Flush() override { Ask<void>("Flush"); }
  void Close() override { Ask<void>("Close"); }

  size_t Read(std::span<uint8_t> into) override {
    return Visit(*_runtime, [&](Thread& thread) {
      const Rooted buffer(thread, NewBuffer(into.size()));
      // The count comes from hot code, so it is held between 0 and the buffer's length before
      // anything is copied. Asked for 100000 bytes, one call yields at most 65536, and the caller
      // has to read again for the rest.
      const int32_t count = std::clamp(Ask<int32_t>("Read", buffer.Get(), 0, buffer->length), 0, buffer->length);
      std::copy_n(buffer->Data<uint8_t>(), count, into.begin());
      return static_cast<size_t>(count);
    });
  }

  void Write(std::span<const uint8_t> data) override {
    Visit(*_runtime, [&](Thread&) {
      // Sends pieces of at most 65536 bytes: 150000 bytes go as 65536, 65536 and 18928. Each piece
      // has its own array, so a stream that keeps one doesn't see it change. Empty data makes no
      // call.
      while (!data.empty()) {
        ArrayObject* buffer = NewBuffer(data.size());
        std::copy_n(data.begin(), buffer->length, buffer->Data<uint8_t>());
        data = data.subspan(buffer->length);
        Ask<void>("Write", buffer, 0, buffer->length);
      }
    });
  }

 private:
  static constexpr size_t kLargestBuffer = 1 << 16;

  ArrayObject* NewBuffer(size_t wanted) const {
    Loader& loader = *_runtime->loader;
    return _runtime->heap->NewArray(loader.ArrayOf(loader.Known().uint8), std::min(wanted, kLargestBuffer));
  }

  template <class R, class... A>
  R Ask(std::string_view name, A... arguments) const {
    return Visit(*_runtime, [&](Thread& thread) {
      // The method is looked up in the library's base class by name and number of arguments, so
      // the names passed in must match that class exactly. Calls from `Read` and `Write` enter the
      // domain a second time within their own visit.
      Method& method = *_runtime->loader->Library(kStream).FindMethod(name, sizeof...(A));
      using Slot = std::conditional_t<std::is_same_v<R, bool>, int32_t, R>;
      // Hot code returns a bool in a slot of 32 bits, which is narrowed here.
      return static_cast<R>(Invoke<Slot>(thread, method, In(*_runtime), arguments...));
    });
  }

  const std::shared_ptr<Runtime> _runtime;
  const Value _stream;
};

/// Calls a method of the stream behind a proxy.
template <auto Member, class... A>
auto Forward(Thread& thread, Object* self, A... arguments) {
  // This copy of the pointer holds the stream during the call, when the domain is unlocked and
  // other threads may run in it.
  const auto stream = Proxy::Of(*thread.runtime.heap, *self)->value.As<StreamPtr>();
  using R = std::invoke_result_t<decltype(Member), Stream&, A...>;
  if constexpr (std::is_void_v<R>) {
    Unlocked(thread, [&] { std::invoke(Member, *stream, arguments...); });
  } else {
    R result;
    Unlocked(thread, [&] { result = std::invoke(Member, *stream, arguments...); });
    return result;
  }
}

std::span<uint8_t> PartOf(ArrayObject* buffer, int32_t offset, int32_t count) {
  if (!buffer) throw ArgumentNullException("buffer");
  if (offset < 0 || count < 0) throw ArgumentOutOfRangeException(offset < 0 ? "offset" : "count");
  // Compares by subtraction, which can't overflow as the offset isn't negative, whereas offset +
  // count could. In an array of 10 with offset 5 a count of 5 passes and 6 throws.
  if (count > buffer->length - offset) throw ArgumentException("Offset and length were out of bounds for the array.");
  return buffer->Items<uint8_t>().subspan(offset, count);
}

int32_t Read(Thread& thread, Object* self, ArrayObject* buffer, int32_t offset, int32_t count) {
  // The result fits, for the span is no longer than `count`.
  return static_cast<int32_t>(Forward<&Stream::Read>(thread, self, PartOf(buffer, offset, count)));
}

void Write(Thread& thread, Object* self, ArrayObject* buffer, int32_t offset, int32_t count) {
  Forward<&Stream::Write>(thread, self, PartOf(buffer, offset, count));
}

// Binds the hot class's methods by name. `Read` and `Write` go through the functions above,
// because their array, offset and count must first become a checked span.
const Natives streams(
    kHostStream,
    {{"get_CanRead", Native<Forward<&Stream::CanRead>>},
     {"get_CanWrite", Native<Forward<&Stream::CanWrite>>},
     {"get_CanSeek", Native<Forward<&Stream::CanSeek>>},
     {"get_Length", Native<Forward<&Stream::Length>>},
     {"get_Position", Native<Forward<&Stream::Position>>},
     {"set_Position", Native<Forward<&Stream::SetPosition, int64_t>>},
     {"SetLength", Native<Forward<&Stream::SetLength, int64_t>>},
     {"Flush", Native<Forward<&Stream::Flush>>},
     {"Close", Native<Forward<&Stream::Close>>},
     {"Read", Native<Read>},
     {"Write", Native<Write>}});

}  // namespace

std::optional<Value> ExportStream(Runtime& runtime, Object& stream, const Storage* wanted) {
  // Steps in only where exactly a `Stream` is wanted and the object derives from the library's
  // stream. Proxies are left to the caller, as they already hold a stream of the host.
  if (!wanted || wanted->type != &TypeOf<Stream>() || !StandardBase(*stream.type, kStream) ||
      Proxy::Of(*runtime.heap, stream))
    return std::nullopt;
  // Each export makes a new wrapper, so the host may hold several for one hot stream. All of them
  // lead back to the same object in `ImportStream`.
  return StreamPtr(std::make_shared<HotStream>(runtime, stream));
}

Object* ImportStream(Runtime& runtime, const Value& stream) {
  if (!stream.Is<StreamPtr>()) return nullptr;
  auto* hot = dynamic_cast<const HotStream*>(stream.As<StreamPtr>().get());
  // Null for streams of the host and for those of other domains, which both get a proxy.
  Object* own = hot ? hot->In(runtime) : nullptr;
  return own ? own : ProxyFor(runtime, stream, &runtime.loader->Library(kHostStream));
}

}  // namespace Engine::Hot
