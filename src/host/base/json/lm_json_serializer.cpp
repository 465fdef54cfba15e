/*
 * Turns a reflected value into JSON text by walking it with a writer that appends to one buffer.
 * Write picks the form: null, a scalar, the text of a custom serializer, a list, a dictionary or a
 * record. Containers and records come back to Write or WriteSlot for what they hold, and scalars
 * are written straight from memory where they can be. The depth count is shared by all writers of
 * a thread, as are the lists of custom serializers and handlers by the whole program. Serialize
 * gives the text, laid out by the formatter if the options ask for it, while Check runs the same
 * walk just for its errors.
 */
#include "host/base/json/lm_json_serializer.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <mutex>
#include <unordered_map>

#include "engine/core/byte_block.h"
#include "engine/core/numbers.h"
#include "engine/core/text_builder.h"
#include "engine/core/unicode.h"
#include "host/base/json/lm_json.h"
#include "host/base/json/lm_json_custom_serializers.h"
#include "host/base/json/lm_json_formatter.h"
#include "host/base/json/lm_json_parser.h"
#include "host/base/json/record.h"
#include "host/base/json/round_trip.h"
#include "host/base/json/with_place.h"
#include "host/base/time/time_util.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

std::vector<std::shared_ptr<ILMJsonCustomSerializer>> BuiltInSerializers() {
  using namespace LMJsonCustomSerializers;
  // Each is found by comparing its target type with the type of the value, so the order here
  // matters only if two have the same target: the first one wins.
  return {std::make_shared<QuaternionSerializer>(), std::make_shared<Vector4Serializer>(),
          std::make_shared<Vector3Serializer>(),    std::make_shared<Vector3IntSerializer>(),
          std::make_shared<Vector2Serializer>(),    std::make_shared<Vector2IntSerializer>(),
          std::make_shared<RectSerializer>(),       std::make_shared<RectIntSerializer>(),
          std::make_shared<BoundsSerializer>(),     std::make_shared<BoundsIntSerializer>(),
          std::make_shared<ColorSerializer>(),      std::make_shared<Color32Serializer>()};
}

/// Counts the containers that are being written on this thread: serializers of single types write through `LMJson`
/// again, and what they write lies inside, too. It also ends the writing of a value that contains itself.
class Nesting {
 public:
  // The limit is tested before the count goes up. When a constructor throws, its destructor
  // doesn't run, so counting first would leave the thread one level too deep for good. With a
  // limit of 500, the 501st open container throws.
  Nesting() {
    if (_depth == LMJsonParser::kMaxDepth) {
      throw InvalidOperationException("The values are nested too deeply, or one contains itself.");
    }
    ++_depth;
  }
  ~Nesting() { --_depth; }
  Nesting(const Nesting&) = delete;

 private:
  // One count for the thread rather than one for each writer: a serializer that calls back into
  // LMJson gets a new writer, but goes on counting from here.
  static thread_local int _depth;
};
thread_local int Nesting::_depth = 0;

// The value that a member is compared with when defaults are to be left out. Types that aren't
// value types have none as their default.
Value DefaultOf(const TypeInfo& type) {
  if (!type.IsValueType()) return {};
  static std::mutex mutex;
  static std::unordered_map<const TypeInfo*, Value> defaultValueTypeValues;
  {
    // The lock ends with this block, so the handlers below run without it and may come back here.
    std::lock_guard lock(mutex);
    if (auto known = defaultValueTypeValues.find(&type); known != defaultValueTypeValues.end()) return known->second;
  }
  for (const auto& handler : LMJsonParser::DeserializeHandlers) {
    if (handler->CanHandle(type)) return handler->Instantiate(type);
  }
  if (!type.native) return type.Create();  // made at run time: its address may belong to another type later
  std::lock_guard lock(mutex);
  // If another thread has stored a default since the search above, try_emplace keeps that one and
  // both threads return it.
  return defaultValueTypeValues.try_emplace(&type, type.Create()).first->second;
}

/// An object or container that lies inside another one, for as long as that is being written.
Value Borrow(const Storage& storage, const void* slot) {
  Value value;
  const TypeInfo& type = *storage.type;
  bool isBulky = type.kind == TypeKind::Class || type.kind == TypeKind::List || type.kind == TypeKind::Dictionary;
  if (&storage == type.value && isBulky) {
    // This shared pointer has an empty owner: it points at the slot, but neither counts references
    // nor frees anything. The value is therefore valid just as long as the slot is, and mustn't be
    // kept beyond the writing of it.
    value.SetShared(type, std::shared_ptr<void>(std::shared_ptr<void>(), const_cast<void*>(slot)));
  } else {
    storage.load(slot, value);
  }
  return value;
}

// Makes one text. Every container puts a comma behind each item, and Close then turns the last
// comma into the bracket.
class Writer {
 public:
  explicit Writer(const LMJsonOptions* options, bool mustComeBack = false)
      : _options(options), _mustComeBack(mustComeBack) {
    for (const auto& serializer : LMJsonSerializer::CustomSerializers) {
      // Notes the kind, not the type, so a set bit means that some type of this kind has a
      // serializer. Since the bits are gathered here, a serializer for a new kind must be
      // registered before the writer is made.
      _customKinds |= 1u << static_cast<int>(serializer->TargetType()->kind);
    }
    // Texts and bools always look the same.
    _customKinds &= ~(1u << static_cast<int>(TypeKind::Text) | 1u << static_cast<int>(TypeKind::Bool));
  }

  void Write(const Value& value) {
    if (value.IsNone()) return Put("null");
    const TypeInfo& type = *value.Type();
    const void* instance = value.Instance();
    // Wrappers are opened before anything else, so that what they hold gets the same treatment as
    // a bare value.
    if (&type == _wrapper) return Write(static_cast<const LMJsonObject*>(instance)->Raw());
    // The short way for most scalars: one look at the bits spares them the search through the
    // serializers.
    if (IsScalar(type) && !HasCustom(type)) return WriteScalar(type, instance);
    if (HasCustom(type)) {
      for (const auto& serializer : LMJsonSerializer::CustomSerializers) {
        // The result goes out as it is, without quotes or escapes, so a serializer must return
        // complete JSON.
        if (serializer->TargetType() == &type) return Put(serializer->Serialize(value));
      }
    }
    // Reached by scalars whose kind has a serializer, but for another type.
    if (IsScalar(type)) return WriteScalar(type, instance);
    // What follows may run a game's getters, and these may change the place where the value lies.
    const Value kept = value;
    if (type.kind == TypeKind::List || type.kind == TypeKind::Array) return WriteList(type, kept.Instance());
    if (type.kind == TypeKind::Dictionary) return WriteDictionary(type, kept.Instance());
    WriteRecord(kept);
  }

  Text Take() { return _out.Take(); }

 private:
  // This relies on the order of TypeKind. A kind added between Bool and Text needs its own case in
  // WriteScalar, which would otherwise read its memory as a Text.
  static bool IsScalar(const TypeInfo& type) { return type.kind >= TypeKind::Bool && type.kind <= TypeKind::Text; }
  bool HasCustom(const TypeInfo& type) const { return _customKinds >> static_cast<int>(type.kind) & 1; }

  void Put(std::string_view text) { _out += text; }
  void Put(char c) { _out += c; }
  /// In place of the comma after the last item, if there was one.
  void Close(char bracket) {
    // "[1,2," becomes "[1,2]", and a container without items, which is just "[" so far, becomes
    // "[]".
    if (_out.Last() == ',') _out.Last() = bracket;
    else Put(bracket);
  }

  /// A value of this storage, where it lies.
  void WriteSlot(const Storage& storage, const void* slot) {
    const TypeInfo& type = *storage.type;
    // Such a slot holds a whole Value, whose type is known only from the Value itself.
    if (type.kind == TypeKind::Object) return Write(*static_cast<const Value*>(slot));
    // Only where the type's own storage is used does the slot hold the plain scalar that
    // WriteScalar casts to. Other storages have to be loaded by Borrow.
    if (&storage == type.value && IsScalar(type) && !HasCustom(type)) return WriteScalar(type, slot);
    Write(Borrow(storage, slot));
  }

  void WriteScalar(const TypeInfo& type, const void* at) {
    // Reads the memory as T without a check: each case must name exactly the type that its kind
    // stands for.
    auto as = [at]<class T>(std::type_identity<T>) -> const T& { return *static_cast<const T*>(at); };
    switch (type.kind) {
      case TypeKind::Bool: return Put(as(std::type_identity<bool>()) ? "true" : "false");
      case TypeKind::Char: return WriteString(Unicode::FromUtf16({&as(std::type_identity<char16_t>()), 1}));
      case TypeKind::Int8: return WriteInteger(as(std::type_identity<int8_t>()));
      case TypeKind::UInt8: return WriteInteger(as(std::type_identity<uint8_t>()));
      case TypeKind::Int16: return WriteInteger(as(std::type_identity<int16_t>()));
      case TypeKind::UInt16: return WriteInteger(as(std::type_identity<uint16_t>()));
      case TypeKind::Int32: return WriteInteger(as(std::type_identity<int32_t>()));
      case TypeKind::UInt32: return WriteInteger(as(std::type_identity<uint32_t>()));
      case TypeKind::Int64: return WriteInteger(as(std::type_identity<int64_t>()));
      case TypeKind::UInt64: return WriteInteger(as(std::type_identity<uint64_t>()));
      case TypeKind::Float: return WriteReal(as(std::type_identity<float>()));
      case TypeKind::Double: return WriteReal(as(std::type_identity<double>()));
      case TypeKind::Decimal: return WriteReal(as(std::type_identity<Decimal>()).ToDouble());
      case TypeKind::DateTime: return WriteDate(as(std::type_identity<DateTime>()));
      case TypeKind::TimeSpan: return Put(Numbers::General(as(std::type_identity<TimeSpan>()).TotalMilliseconds()));
      default: break;
    }
    // A null text becomes null and an empty one "", so the two stay apart.
    const Text& text = as(std::type_identity<Text>());
    if (text == nullptr) Put("null");
    else WriteString(text);
  }

  void WriteInteger(auto number) {
    // The longest 64-bit integers take 20 characters, sign included.
    constexpr size_t kRoom = 24;
    char* at = _out.Reserve(kRoom);
    uint64_t magnitude = static_cast<uint64_t>(number);
    if (number < 0) {
      *at++ = '-';
      // Negating as unsigned is defined even for the smallest int64, whose positive counterpart
      // doesn't fit into an int64. For -5 the cast gives 2^64 - 5, and 0 minus that gives 5.
      magnitude = 0 - magnitude;
    }
    _out.SetEnd(Numbers::WriteInteger(at, magnitude));
  }

  void WriteReal(auto number) {
    // There is no JSON for the others, and what stood for them would not read back.
    if (!std::isfinite(number)) number = 0;
    // Two more characters than the number itself needs, for the ".0" that may be put in below.
    char* start = _out.Reserve(Numbers::kRoundTripRoom + 2);
    char* end = Numbers::WriteRoundTrip(start, number);
    // Between these limits only whole numbers come without a point.
    bool hasPoint = std::abs(number) > 1e-3f && std::abs(number) < 1e6f && std::trunc(number) != number;
    if (!hasPoint && std::find(start, end, '.') == end) {
      // The parser reads a number without a point as an int64, so a real number must show one. 3
      // becomes 3.0, where no exponent is found and nothing has to move; 1E+20 becomes 1.0E+20.
      // The exponent is copied from its end because source and target overlap.
      char* exponent = std::find(start, end, 'E');
      std::copy_backward(exponent, end, end + 2);
      exponent[0] = '.';
      exponent[1] = '0';
      end += 2;
    }
    _out.SetEnd(end);
  }

  void WriteDate(const DateTime& date) {
    using Format = LMJsonOptions::DateTimeFormat;
    // A custom pattern goes before the chosen format. Without options, dates are written as Unix
    // time stamps.
    if (_options && !_options->customDatetimeFromatString.IsEmpty()) {
      return WriteQuoted(date.Format(_options->customDatetimeFromatString));
    }
    switch (_options ? _options->datetimeFormat : Format::Unix) {
      case Format::UnixMilliseconds: return Put(Numbers::General(TimeUtil::ToTimeStamp(date) * 1000.0));
      case Format::RFC1123: return WriteQuoted(date.Format("r"));
      case Format::Sortable: return WriteQuoted(date.Format("s"));
      case Format::Universal: return WriteQuoted(date.Format("u"));
      default: break;
    }
    // Time stamps reach from 1970 to 2106, and one of them stands for the zero date. Other dates are written as texts.
    static const uint32_t zero = TimeUtil::ToTimeStamp({});
    const uint32_t timeStamp = TimeUtil::ToTimeStamp(date);
    // The same moment in 64 bits, to find out whether the stamp holds it. One second before 1970
    // gives -1, which no unsigned stamp equals, so that date becomes a text. The division drops
    // fractions of a second.
    const int64_t seconds = (date.ToUniversal() - DateTime::UnixEpoch()).ticks / TimeSpan::kTicksPerSecond;
    // The zero date is always written as its stamp. Any other date that would get the same stamp
    // goes out as a text, or it couldn't be told from the zero date.
    if (date == DateTime() || (seconds == timeStamp && timeStamp != zero)) return WriteInteger(timeStamp);
    WriteQuoted(date.ToUniversal().ToLocal().Format("s"));
  }
  void WriteQuoted(std::string_view text) {
    Put('"');
    Put(text);
    Put('"');
  }

  /// Writes what comes next, too, if that is known.
  void WriteString(std::string_view text, char next = 0) {
    // Room for the text, both quotes and the character that may follow.
    char* out = _out.Reserve(text.size() + 3);
    *out++ = '"';
    for (;;) {
      size_t plain = CopyPlain(text.data(), text.size(), out);
      out += plain;
      if (plain == text.size()) break;
      text.remove_prefix(plain);
      // WriteEscaped appends to the buffer itself, so the end must be right before it runs. It may
      // also move the buffer, which is why the position is fetched anew afterwards. The text a"b
      // takes two rounds: a is copied, the quote is escaped, then b is copied and ends the loop.
      _out.SetEnd(out);
      WriteEscaped(text);
      out = _out.Reserve(text.size() + 2);
    }
    *out++ = '"';
    *out = next;
    // The following character is stored in any case, but counts only when there is one.
    _out.SetEnd(out + (next != 0));
  }

  /// The bytes that need an escape, one a bit.
  static uint32_t FindSpecial(ByteBlock bytes) {
    // Signed, so that all from 128 on lie below the blank, too.
    return MatchesIn((bytes < ' ') | (bytes == '"') | (bytes == '\\') | (bytes == '\x7F'));
  }

  /// Copies up to the first character that needs an escape and gives their number. Writes no further than `size`.
  static size_t CopyPlain(const char* from, size_t size, char* out) {
    // Rests and short texts take some of their bytes twice rather than one by one.
    if (size >= 16) {
      // The last block is moved back to end with the text: 20 bytes are copied as the blocks at 0
      // and 4. Bytes 4 to 15 are then tested twice, which changes nothing, as they were found
      // plain the first time.
      for (size_t at = 0;; at = std::min(at + 16, size - 16)) {
        const ByteBlock bytes = LoadBlock(from + at);
        // Copied before the test, so bytes behind a special one may land in the buffer too. They
        // lie beyond the end that the caller sets and are overwritten.
        std::memcpy(out + at, &bytes, 16);
        if (uint32_t special = FindSpecial(bytes)) return at + static_cast<size_t>(std::countr_zero(special));
        if (at == size - 16) return size;
      }
    }
    if (size >= 8 && CopyEnds<int64_t>(from, size, out)) return size;
    // The upper limit is needed: a text of 12 bytes that failed the line above would be tested
    // here only at bytes 0 to 3 and 8 to 11, and a quote at byte 5 would slip through.
    if (size >= 4 && size < 8 && CopyEnds<int32_t>(from, size, out)) return size;
    size_t at = 0;
    // Very short texts, and those where CopyEnds found something without saying where. The sum
    // spreads one byte over a whole block, so the test is the same as for blocks.
    for (; at < size && !FindSpecial(ByteBlock{} + static_cast<signed char>(from[at])); ++at) out[at] = from[at];
    return at;
  }

  /// Copies a text that has between one and two halves. False when something needs an escape.
  template <class Half>
  static bool CopyEnds(const char* from, size_t size, char* out) {
    Half first, last;
    std::memcpy(&first, from, sizeof(Half));
    std::memcpy(&last, from + size - sizeof(Half), sizeof(Half));
    std::memcpy(out, &first, sizeof(Half));
    std::memcpy(out + size - sizeof(Half), &last, sizeof(Half));
    // Fills the 16 bytes that one block loads: two halves of eight bytes do so, while halves of
    // four are needed twice.
    const Half block[] = {first, last, first, last};
    return !FindSpecial(LoadBlock(block));
  }

  /// Takes one character off `text`.
  void WriteEscaped(std::string_view& text) {
    // The two strings run in parallel: the character at one index of the first is named by the
    // letter at that index of the second.
    static constexpr std::string_view kNamed = "\b\t\n\f\r\"\\", kNames = "btnfr\"\\";
    std::string_view before = text;
    char32_t character = Unicode::Next(text);
    // Without this test the cast to char would cut larger characters down: U+0122 would become
    // 0x22 and pass for a quote.
    if (character < 0x80) {
      if (size_t named = kNamed.find(static_cast<char>(character)); named != kNamed.npos) {
        Put('\\');
        return Put(kNames[named]);
      }
    }
    // What Next took off the front is the difference of the two sizes; these bytes go out
    // unchanged.
    if (_options && _options->disableUnicodeString) return Put(before.substr(0, before.size() - text.size()));
    if (character >= 0x10000) {
      // Characters beyond 16 bits need two units. 0xD7C0 is 0xD800 less 0x40, which takes off the
      // 0x10000 in the same step. U+1F600 gives 0xD7C0 + 0x7D = 0xD83D here and 0xDE00 below.
      WriteUnit(0xD7C0 + (character >> 10));
      character = 0xDC00 | (character & 0x3FF);
    }
    WriteUnit(character);
  }
  void WriteUnit(char32_t unit) {
    static constexpr char kDigits[] = "0123456789abcdef";
    char escape[] = {
        '\\', 'u', kDigits[unit >> 12 & 15], kDigits[unit >> 8 & 15], kDigits[unit >> 4 & 15], kDigits[unit & 15]};
    Put({escape, sizeof escape});
  }

  /// Calls `each(item, key)`. A getter may change the container meanwhile: what it adds at the end isn't written.
  template <class Each>
  static void ForEachItem(const ContainerInfo& info, const void* container, const Each& each) {
    size_t cursor = 0;
    const void* key = nullptr;
    // The count is taken once at the start, which bounds the walk even if the container grows. If
    // it shrinks, next gives null and the walk ends early.
    for (size_t left = info.count(container); left > 0; --left) {
      void* item = info.next(const_cast<void*>(container), cursor, key);
      if (!item) return;
      each(item, key);
    }
  }

  void WriteList(const TypeInfo& type, const void* list) {
    Nesting nesting;
    Put('[');
    // The items of this list are pointers to wrappers, so they can be read directly instead of
    // through a borrowed value.
    const bool hasWrappers = &type == &TypeOf<LMJsonList>();
    ForEachItem(*type.container, list, [&](void* item, const void*) {
      if (hasWrappers) WriteWrapper(*static_cast<const LMJsonObjectPtr*>(item));
      else WriteSlot(*type.container->element, item);
      Put(',');
    });
    Close(']');
  }

  void WriteDictionary(const TypeInfo& type, const void* dictionary) {
    Nesting nesting;
    const TypeInfo& keyType = *type.container->key->type;
    // Only Check asks for this. An empty dictionary passes whatever its keys are, as it has none
    // to read back.
    if (_mustComeBack && !RoundTrip::CanBeKey(keyType) && type.container->count(dictionary) > 0)
      throw InvalidCastException(fmt::format("Keys of the type {} can't be read back.", keyType.FullName()));
    Put('{');
    const bool hasWrappers = &type == &TypeOf<LMJsonDictionary>();
    ForEachItem(*type.container, dictionary, [&](void* value, const void* key) {
      if (hasWrappers) {
        WriteKey(*static_cast<const Text*>(key));
        WriteWrapper(*static_cast<const LMJsonObjectPtr*>(value));
      } else {
        // JSON keys are texts, so keys of other types are converted.
        WriteKey(Borrow(*type.container->key, key).ToText());
        WriteSlot(*type.container->element, value);
      }
      Put(',');
    });
    Close('}');
  }

  // The colon is written together with the closing quote, in the room that WriteString reserves
  // anyway.
  void WriteKey(std::string_view key) { WriteString(key, ':'); }
  void WriteWrapper(const LMJsonObjectPtr& item) {
    if (!item) return Put("null");
    // The reader laid out what comes next right behind.
    __builtin_prefetch(reinterpret_cast<const char*>(item.get()) + 2048);
    Write(item->Raw());
  }

  void WriteRecord(const Value& value) {
    // A handler may have the value written as another type, so the type is asked for again here
    // and may differ from value.Type().
    const TypeInfo* type = LMJsonSerializer::GetSerializeType(value);
    if (type == _wrapper) return Write(value.As<LMJsonObjectPtr>()->Raw());
    if (type->IsEnum()) return WriteEnum(value);
    if (type->kind == TypeKind::Sequence) return WriteSequence(value);

    // Comes after the cases above because they open no container of their own or count it
    // themselves.
    Nesting nesting;
    auto record = Record::Of(*type);
    // Such a record is written as its contents alone, and its members are passed over.
    if (record->contents) return WriteContents(record->contents->Get(value));
    // Addresses of members fit only the value's real type. When a handler has put another type in
    // its place, this stays null and every member is read through Get.
    void* instance = type == value.Type() ? value.Instance() : nullptr;
    std::vector<std::string_view> written;  // only kept where names repeat
    bool hasRepeated = std::ranges::any_of(record->members, &RecordMember::isRepeated);
    Put('{');
    const RecordMember* current = nullptr;
    try {
      for (const RecordMember& member : record->members) {
        // Ad hoc records are written in full: neither ignored names nor the rule about defaults
        // applies to them.
        if (!record->isAdHoc && _options && _options->Ignores(member.name)) continue;
        // Remembered for the handler below, which names the member whose reading or writing threw.
        current = &member;
        // The member's address is counted from the type that declares it, so the instance is first
        // cast to that part of itself.
        void* part = member.address && instance ? type->Cast(instance, *member.declaringType) : nullptr;
        bool asksForDefaults = !record->isAdHoc && _options && _options->dontSerializeDefaultValues;
        Value held;
        if (!part || asksForDefaults) {
          held = member.Get(value);
          // Leaves before the key is written, since nothing that has gone out is taken back.
          if (asksForDefaults && held == DefaultOf(*member.storage->type)) continue;
        }
        // Only members that are really written count, so one left out as ignored or default may
        // share its name with another.
        if (hasRepeated) {
          if (std::ranges::find(written, std::string_view(member.name)) != written.end())
            throw ArgumentException("Another member has the same name.");
          written.push_back(member.name);
        }
        WriteKey(member.name);
        if (part) WriteSlot(*member.storage, member.address(part));
        else Write(held);
        Put(',');
      }
    } catch (const LMJsonSerializeException&) {
      throw;  // it names the member at fault, which lies further inside
    } catch (...) {
      // The innermost record adds its type and member to the error; the records around it pass
      // that on unchanged through the clause above.
      throw LMJsonSerializeException(WithPlace(CurrentError(), fmt::format("{}.{}", type->FullName(), current->name)));
    }
    Close('}');
  }

  /// Older files have {"Items":{...}} for some dictionaries. One with just this key gets that form, to be told from them.
  void WriteContents(const Value& contents) {
    const ContainerInfo* info = contents.Type()->container;
    size_t cursor = 0;
    const void* key = nullptr;
    // The order of the conditions matters: next sets the key that the last one reads. A dictionary
    // with the single key Items and the value 5 is written as {"Items":{"Items":5}}.
    const bool isAmbiguous =
        info && info->key && info->count(contents.Instance()) == 1 && info->next(contents.Instance(), cursor, key) &&
        Borrow(*info->key, key).ToText() == "Items";
    if (isAmbiguous) Put(R"({"Items":)");
    Write(contents);
    if (isAmbiguous) Put('}');
  }

  void WriteEnum(const Value& value) {
    const TypeInfo& type = *value.Type();
    if (!RoundTrip::CanBeWritten(type))
      throw InvalidCastException(fmt::format("{} isn't a 32-bit enumeration.", type.FullName()));
    // Enumerations are written as their number, not by name.
    WriteScalar(*type.underlying, value.Instance());
  }

  /// Something that can only be walked, as C# does it.
  void WriteSequence(const Value& value) {
    // Containers can be walked by their own functions, and WriteList counts the nesting itself.
    if (value.Type()->container) return WriteList(*value.Type(), value.Instance());
    Nesting nesting;
    // Calls a method without parameters by its name. A target that is none or lacks the method
    // ends the writing with an error.
    auto call = [](const Value& target, const char* name) {
      const MethodInfo* method = target ? target.Type()->FindMethod(name, 0) : nullptr;
      if (!method) throw InvalidCastException("The value can't be enumerated.");
      return method->Invoke(target, {});
    };
    Put('[');
    // An enumerator starts before its first item, so MoveNext has to come before each get_Current,
    // the first included.
    for (Value items = call(value, "GetEnumerator"); call(items, "MoveNext").As<bool>();) {
      Write(call(items, "get_Current"));
      Put(',');
    }
    Close(']');
  }

  // May be null, which means the defaults. The writer doesn't own the options, so the caller must
  // keep them alive.
  const LMJsonOptions* _options;
  // Set by Check: refuses dictionaries with keys that couldn't be read back.
  const bool _mustComeBack;
  const TypeInfo* const _wrapper = &TypeOf<LMJsonObject>();
  uint32_t _customKinds = 0;  // kinds that have a serializer of their own, one a bit
  TextBuilder _out;
};

}  // namespace

std::vector<std::shared_ptr<ILMJsonCustomSerializer>> LMJsonSerializer::CustomSerializers = BuiltInSerializers();

Text LMJsonSerializer::Serialize(const Value& obj, const LMJsonOptionsPtr& options) {
  // Each call has its own writer, so a serializer that calls back in here doesn't disturb the text
  // of the outer one.
  Writer writer(options.get());
  writer.Write(obj);
  // The formatter works on the finished compact text, so the writer itself knows nothing of lines
  // and indents.
  if (options && options->formatJson) return LMJsonFormatter(writer.Take(), options).Format();
  return writer.Take();
}

void LMJsonSerializer::Check(const Value& obj) {
  // Values whose type raises no doubt are spared the whole walk.
  if (obj.IsNone() || !RoundTrip::IsDoubtful(*GetSerializeType(obj))) return;
  try {
    // The text is thrown away; what counts is whether writing it throws. Getters run as they would
    // in Serialize.
    Writer(nullptr, true).Write(obj);
  } catch (const LMJsonSerializeException& error) {
    // Throws the original error again, without the member's place around it. Errors of other types
    // leave this method untouched.
    error.InnerException()->Throw();
  }
}

const TypeInfo* LMJsonSerializer::GetSerializeType(const Value& obj) {
  for (const auto& handler : SerializeHandlers) {
    // The first handler that accepts the value decides. If it gives no type, the value's own type
    // is used and later handlers aren't asked.
    if (!handler->CanHandle(obj)) continue;
    const TypeInfo* type = handler->GetSerializeType(obj);
    return type ? type : obj.Type();
  }
  return obj.Type();
}

}  // namespace Lumora::Corla
