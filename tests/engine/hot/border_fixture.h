/*
 * Declares the host types and functions that C# test code calls, each posing a different problem
 * at the language border. Structs cross by value, some with fields that C# can't see; classes
 * cross as shared pointers, count themselves or belong to the engine; errors, tasks, awaiters and
 * delegates have shapes of their own. Port gathers static functions that take a value, change it
 * or hand it back, so that a test can compare both sides. Its static fields keep values between
 * calls and outlast any one domain.
 */
#pragma once

#include <numeric>

#include "engine/core/disposable.h"
#include "engine/core/enum.h"
#include "engine/core/event.h"
#include "engine/files/stream.h"
#include "engine/math/shapes.h"
#include "engine/scene/routine.h"
#include "engine/tasks/cancellation.h"
#include "engine/tasks/notify_completion.h"

/// A host with one of everything that hot code can use.
namespace Harbour {

using Engine::Action;
using Engine::Array;
using Engine::Dictionary;
using Engine::Task;
using Engine::Text;
using Engine::TypeInfo;
using Engine::Value;
using Engine::Vector3;

// The underlying type is signed and one byte wide, so its top bit is the value -128. Combining it
// with Horn gives -127, not 129.
enum class MARK(Flags) Signal : int8_t { Horn = 1, Light = 2, Distress = -128 };

struct Ray {
  REFLECT(struct)
  Vector3 origin, direction;
  Vector3 At(float distance) const {
    return {origin.x + direction.x * distance, origin.y + direction.y * distance, origin.z + direction.z * distance};
  }
  // Changes the ray in place, so the effect is lost if the call runs on a copy that isn't written
  // back.
  void Reverse() { direction = {-direction.x, -direction.y, -direction.z}; }
};

// The fields lie column by column: m00 is followed by m10, not by m01. Both sides have to agree on
// this order when the bytes are copied.
struct Matrix {
  REFLECT(struct)
  float m00, m10, m20, m30, m01, m11, m21, m31, m02, m12, m22, m32, m03, m13, m23, m33;
  // Transposes and doesn't negate: the second value of the result is m10, and it is filled from
  // m.m01.
  friend Matrix operator-(const Matrix& m) {
    return {
        m.m00, m.m01, m.m02, m.m03, m.m10, m.m11, m.m12, m.m13, m.m20, m.m21, m.m22, m.m23, m.m30, m.m31, m.m32, m.m33};
  }
};

/// Plain, though the table doesn't list all of it.
struct Gauge {
  REFLECT(struct)
  uint8_t level = 0;
  // Left out of what C# sees, but still part of the value. Add(1.5) and then Add(2) must return
  // 3.5, which fails if a crossing copies only the listed level.
  HIDDEN double sum = 0;
  double Add(double amount) { return sum += amount; }
};

struct Crate {
  REFLECT(struct)
  Crate() = default;
  // Not explicit, so a Text converts to a Crate by itself.
  Crate(Text given) : label(std::move(given)) {}
  Text label;
  int weight = 0;
  void Stamp(const Text& mark) { _stamps = _stamps + mark; }
  PROPERTY Text Stamps() const { return _stamps; }

 private:
  // Private and reachable only through Stamp and Stamps, so a crate rebuilt from its label and
  // weight would lose its stamps.
  Text _stamps = "";
};

struct Papers {
  REFLECT()
  Text flag = "none";
};

class IMoored {
  REFLECT()
 public:
  virtual ~IMoored() = default;
  PROPERTY virtual int Berth() const = 0;
  virtual Text Hail(Text words) = 0;
};

class Boat : public Engine::IDisposable {
  REFLECT()
 public:
  // This constructor counts up and the destructor counts down. Tests read afloat to see whether
  // boats have been freed, which is exact as long as boats aren't copied.
  explicit Boat(Text given) : name(std::move(given)) { ++afloat; }
  ~Boat() override { --afloat; }
  static inline int afloat = 0;
  static constexpr Vector3 kNorth{0, 0, 1};

  Text name;
  Vector3 position;
  Papers papers;
  Crate locker;
  Engine::DateTime built;
  std::vector<int> soundings;
  PROPERTY Dictionary<Text, int> Cargo;
  PROPERTY bool IsDisposed = false;
  Engine::Event<int> rang;

  virtual Text Kind() const { return "boat"; }
  // Only sets the flag. The boat stays usable, and afloat falls when its last owner lets go.
  void Dispose() override { IsDisposed = true; }
  void Ring(int times) { rang(times); }
  Vector3 Move(const Vector3& by) { return position = {position.x + by.x, position.y + by.y, position.z + by.z}; }
  // Returns a part of the boat itself, valid only while the boat lives, so whoever holds the
  // papers has to keep the boat too.
  Papers& Lend() { return papers; }
  // Checks the range and throws std::out_of_range. The reference points into the vector and is
  // invalid once soundings grows.
  int& operator[](int index) { return soundings.at(index); }
  Text ToText() const { return "the " + name; }

 private:
  int _secret = 0;
};

class Anchor {
  REFLECT()
 public:
  // A caller that passes only a name gets weight 3 and an anchor that isn't down.
  explicit Anchor(Text given, int weight = 3, bool isDown = false)
      : name(std::move(given)), weight(weight), isDown(isDown) {}
  Text name;
  int weight;
  bool isDown;
};

// IMoored comes first among the bases, so the Boat part starts at a different address than the
// ferry. A pointer to one can't be used as the other without a real cast.
class Ferry : public IMoored, public Boat {
  REFLECT()
 public:
  using Boat::Boat;
  Text Kind() const override { return "ferry"; }
  int Berth() const override { return 7; }
  Text Hail(Text words) override { return name + ": " + words; }
};

class Buoy : public Engine::Object {
  REFLECT()
 public:
  int number = 3;
  Text marks = "";
  // Writes marks before it calls then, so the callback already sees the new text. "x" at height 1
  // adds "x1 ".
  void Mark(const Text& text, const Vector3& place, const Action<>& then) {
    marks = fmt::format("{}{}{} ", marks, text, place.y);
    then();
  }
  // Reads the first element without a check, so the array must hold at least one.
  void Count(Array<int> fish) { number = fish[0]; }
  void Sink() { Expire(); }
};

class AgroundException : public Engine::ErrorOf<AgroundException, Engine::InvalidOperationException> {
  REFLECT()
 public:
  explicit AgroundException(int depth) : ErrorOf(fmt::format("Aground at {}.", depth)), _depth(depth) {}
  PROPERTY int Depth() const { return _depth; }

 private:
  int _depth;
};

// Is its own awaiter and never reports completion, so awaiting it always suspends, until Turn is
// called.
class Tide : public Engine::INotifyCompletion {
  REFLECT()
 public:
  Tide& GetAwaiter() { return *this; }
  PROPERTY bool IsCompleted() const { return false; }
  // Const by its interface, hence the mutable member. There is room for one continuation; a second
  // one replaces the first.
  void OnCompleted(Action<> continuation) const override { _waiting = std::move(continuation); }
  int GetResult() const { return 12; }
  // Empties _waiting before the call, so the continuation may await the same tide again without
  // having its new entry wiped. Something must be waiting.
  void Turn() { std::exchange(_waiting, nullptr)(); }

 private:
  mutable Action<> _waiting;
};

/// With all that C++ and C# write differently.
struct Depth {
  REFLECT(struct)
  float fathoms = 0;
  PROPERTY float Metres() const { return fathoms * 2; }
  operator float() const { return fathoms; }
  // Cuts off the fraction: 2.7 fathoms become 2. The conversion to float above is implicit, this
  // one has to be written out.
  explicit operator int() const { return static_cast<int>(fathoms); }
  friend bool operator<(const Depth& a, const Depth& b) { return a.fathoms < b.fathoms; }
};
inline Depth operator+(const Depth& a, const Depth& b) { return {a.fathoms + b.fathoms}; }

// NULL is a macro in C++ and can't name a member here, so the name for C# is given by the mark.
enum class Chart { Drawn, Null MARK(name("NULL")) = 7 };

// T has to be the class that derives from Fleet<T>, because OnSail casts itself to T& so that
// calls can be chained.
template <class T>
class Fleet {
 public:
  // One counter for each T, not one for all fleets.
  static inline int orders = 0;
  Text port = "Hull";
  PROPERTY int Size() const { return 3; }
  T& OnSail(Action<std::shared_ptr<T>> sailed) {
    ++orders;
    _sailed = std::move(sailed);
    return static_cast<T&>(*this);
  }

 protected:
  Action<std::shared_ptr<T>> _sailed;
};
class Convoy final : public Fleet<Convoy>, public std::enable_shared_from_this<Convoy> {
  REFLECT()
 public:
  static constexpr int kMost = 4 + 5;
  static constexpr std::string_view kFlag = "blue";
  // The word is reserved in C++, hence the underscore here and the true name in the mark.
  Text template_ MARK(name("template")) = "wedge";
  PROPERTY Text Course() const { return _course; }
  // What is read back differs from what was set: SetCourse("north") makes Course() return "to
  // north".
  MARK(Method) void SetCourse(const Text& course) { _course = "to " + course; }
  // Needs a handler from OnSail and a convoy owned by a shared_ptr; without the latter,
  // shared_from_this throws std::bad_weak_ptr.
  void Sail() { _sailed(shared_from_this()); }

 private:
  Text _course = "none";
};
MARK(Method) inline Text Hail(const Convoy& convoy, const Text& words = "ahoy") { return convoy.port + " " + words; }

namespace STATIC_CLASS Weather {
// Exists once per process, so a strength set by one test is still there in the next unless it is
// put back.
inline float wind HIDDEN = 1;
PROPERTY inline float Wind() { return wind; }
inline void SetWind(float strength) { wind = strength; }
inline Text Report(int days = 1) { return fmt::format("{} days", days); }
}  // namespace Weather

class Port {
  REFLECT()
 public:
  MARK(Params) static int Total(Array<int> numbers) { return std::accumulate(numbers.begin(), numbers.end(), 0); }
  // 6 gives 3, while 5 and an empty number both give an empty result.
  static std::optional<int> Half(std::optional<int> number) {
    return number && *number % 2 == 0 ? std::optional(*number / 2) : std::nullopt;
  }
  // With both defaults the result is (0 + 1) * 1 = 1, which tells a default Depth apart from a
  // failed call that gives 0.
  static float Sound(Depth from = {}, int times = 1) { return (from.fathoms + 1) * static_cast<float>(times); }
  static inline std::optional<Depth> sounded;

  static inline Value kept;
  static inline std::shared_ptr<std::vector<Text>> log;
  static inline Engine::Ref<Buoy> buoy;
  static inline Action<int> listener;

  static Text Numbers(bool a, char16_t b, int8_t c, uint8_t d, int16_t e, uint16_t f, uint32_t g, int64_t h, uint64_t i,
                      float j, double k) {
    return fmt::format("{} {} {} {} {} {} {} {} {} {} {}", a, int{b}, c, d, e, f, g, h, i, j, k);
  }
  // -128 has no positive counterpart in int8_t, so it comes back unchanged.
  static int8_t Negate(int8_t number) { return static_cast<int8_t>(-number); }
  static Signal Raise(Signal signal) { return static_cast<Signal>(static_cast<int8_t>(signal) | -128); }
  static Value Echo(Value value) { return value; }
  static Text Describe(const Value& value) { return fmt::format("{} {}", value.Type()->FullName(), value.ToText()); }
  static Text NameOf(const Engine::Enum& member) { return member.Name(); }
  // Counts bytes, not characters, so a character that is encoded in two bytes adds 2.
  static int Bytes(std::string_view text) { return static_cast<int>(text.size()); }
  static Engine::DateTime Later(Engine::DateTime time, Engine::TimeSpan by) {
    return Engine::DateTime(time.Ticks() + by.ticks, time.GetKind());
  }
  // Each argument is both read and written. Number 4, text "a" and vector (1, 2, 3) become 1, "a4"
  // and (1, 3, 2).
  static void Swap(int& number, Text& text, Vector3& vector) {
    text = fmt::format("{}{}", text, std::exchange(number, static_cast<int>(vector.x)));
    std::swap(vector.y, vector.z);
  }
  static Text Weigh(Crate crate) { return fmt::format("{} {} {}", crate.label, crate.weight, crate.Stamps()); }

  static Value Make(const TypeInfo& type, bool really = true) { return really ? type.Create() : Value(); }
  template <class T>
  static T Make(bool really = true);
  // Create runs once and its Value is copied count times. The count mustn't be negative, as it
  // becomes the vector's unsigned size.
  static std::vector<Value> Several(const TypeInfo& type, int count) { return std::vector(count, type.Create()); }
  template <class T>
  static std::vector<T> Several(int count);

  static std::shared_ptr<Boat> Unmarked();
  static std::shared_ptr<IMoored> Moored(std::shared_ptr<IMoored> moored) { return moored; }
  static std::shared_ptr<IMoored> Raft();

  /// C# gets a pair.
  MARK(Former) static Crate Heaviest(const std::vector<Crate>& crates = {}, const Dictionary<Text, int>& barrels = {}) {
    // Starts at weight 0 and replaces only by something strictly heavier. Empty input gives a
    // blank crate, weights of 0 or less never win, and on a tie the crate found first beats later
    // crates and barrels.
    Crate heaviest;
    for (const Crate& crate : crates) heaviest = crate.weight > heaviest.weight ? crate : heaviest;
    for (const auto& [label, weight] : barrels) {
      if (weight <= heaviest.weight) continue;
      heaviest.label = label;
      heaviest.weight = weight;
    }
    return heaviest;
  }

  static void Reverse(Array<Text> texts, Array<Vector3> vectors) {
    // The copy is needed because the loop writes into the array it would otherwise read: {a, b, c}
    // would end as {c, b, c}.
    const std::vector<Text> before(texts.begin(), texts.end());
    for (size_t i = 0; const Text& text : before | std::views::reverse) texts.Set(i++, text);
    std::ranges::reverse(vectors);
  }
  static std::vector<std::vector<int>> Grow(std::vector<std::vector<int>> rows) {
    // The new row has as many nines as there were rows before it, so one row gains [9] and two
    // gain [9, 9].
    rows.emplace_back(rows.size(), 9);
    return rows;
  }
  // Two keys that share a value can't both survive, since that value becomes a single key of the
  // result.
  static Dictionary<int, Text> Invert(const Dictionary<Text, int>& table) {
    Dictionary<int, Text> inverse;
    for (const auto& [key, value] : table) inverse.Set(value, key);
    return inverse;
  }
  // Somebody must have set log before; there is no check for null.
  static void Note(const Text& line) { log->push_back(line); }

  static Engine::RoutinePtr Count(int to) { return Counting(to); }
  // Runs the routine to its end, so it is used up afterwards. Count(3) gives "123".
  static Text Drain(const Engine::RoutinePtr& routine) {
    std::string all;
    while (routine->MoveNext()) all += routine->Current().ToText().View();
    return all;
  }
  static bool AreSame(const Engine::RoutinePtr& a, const Engine::RoutinePtr& b) { return a == b; }

  static Text Apply(Engine::Delegate<Text(const Vector3&, Signal)> function) {
    return function({1, 2, 3}, Signal::Light);
  }
  static Engine::Delegate<int(int)> Doubler() { return &Twice; }
  // Doubler builds a new delegate at each call, so this holds only if delegates to the same
  // function compare equal, including one that has been to C# and back.
  static bool IsDoubler(Engine::Delegate<int(int)> function) { return function == Doubler(); }

  static Task<int> Count(Task<Text> text) { co_return static_cast<int>((co_await text).Length()); }
  static Task<Text> Same(Task<Text> task) { return task; }
  static Task<> Wait(Engine::CancelToken token) { return Engine::Delay(1000, std::move(token)); }
  static Engine::CancelToken Same(Engine::CancelToken token) { return token; }

  static void Fail(int how);
  static Text Catch(Action<> action);
  static void Pass(Action<> action) { action(); }

  static Engine::StreamPtr Open(std::string_view content) { return Engine::OpenMemory(Engine::BytesOf(content)); }
  // Reading starts at position 1, so the first byte is left out: "salt" poured into an empty
  // stream gives "alt". The target has to support seeking.
  static Text Pour(const Engine::StreamPtr& from, const Engine::StreamPtr& to) {
    from->CopyTo(*to);
    to->SetPosition(1);
    return Engine::ViewOf(to->ReadToEnd());
  }

 private:
  static int Twice(int number) { return 2 * number; }
  // The coroutine's frame keeps its own copy of to, so the routine may be stepped long after the
  // call has returned. A limit below 1 yields nothing.
  static Engine::Routine Counting(int to) {
    for (int i = 1; i <= to; ++i) co_yield i;
  }
};

}  // namespace Harbour
