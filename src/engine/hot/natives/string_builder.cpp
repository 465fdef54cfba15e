#include <algorithm>

#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/plain_text.h"

namespace Engine::Hot {
namespace {

using View = std::u16string_view;

/// The fields of the library's `StringBuilder`.
struct Builder : Object {
  Object* chars;
  int32_t length;

  int32_t Capacity() const { return static_cast<ArrayObject*>(chars)->length; }
  char16_t* Data() const { return chars->At<char16_t>(sizeof(ArrayObject)); }

  /// Makes it longer, and gives the place of what is new.
  char16_t* Extend(Thread& thread, int64_t count) {
    if (length + count > Capacity()) [[unlikely]]
      Grow(*thread.runtime.heap, length + count);
    return Data() + std::exchange(length, static_cast<int32_t>(length + count));
  }

  void Append(Thread& thread, View text) { Put(Extend(thread, std::ssize(text)), text); }

  [[gnu::noinline]] void Grow(Heap& heap, int64_t needed) {
    // Threads that share a builder can leave its length beyond its capacity.
    const View old = Units(chars, 0, length);
    ArrayObject* larger = heap.NewArray(*chars->type, std::max(needed, int64_t{2} * Capacity()));
    Put(larger->Data<char16_t>(), old);
    heap.Store(chars, larger);
  }
};

Builder* AppendText(Thread& thread, Builder* self, StringObject* value) {
  if (value) self->Append(thread, value->View());
  return self;
}

Builder* AppendUnits(Thread& thread, Builder* self, Object* units, int32_t start, int32_t count) {
  if (units) self->Append(thread, Units(units, start, count));
  else if (start != 0 || count != 0) throw ArgumentNullException("value");
  return self;
}

Builder* AppendRepeated(Thread& thread, Builder* self, char16_t value, int32_t count) {
  if (count > 0) std::fill_n(self->Extend(thread, count), count, value);
  return self;
}

Builder* AppendInteger(Thread& thread, Builder* self, int64_t value) {
  self->Append(thread, IntegerText(value).View());
  return self;
}

Builder* Splice(Thread& thread, Builder* self, int32_t start, int32_t count, StringObject* inserted) {
  Slice(std::span(Units(self->chars, 0, self->length)), start, count, "length");
  const auto behind = static_cast<size_t>(self->length - start - count);
  self->Extend(thread, inserted->length - count);
  char16_t* place = self->Data() + start;
  std::memmove(place + inserted->length, place + count, behind * sizeof(char16_t));
  Put(place, inserted->View());
  return self;
}

struct Hole {
  int32_t index, width, formatStart, formatLength;
};

/// Reads "{index,width:format}" from behind its first brace.
class HoleReader {
 public:
  HoleReader(View format, size_t start) : at(start), _format(format) {}

  Hole Read() {
    Hole hole{.index = Number()};
    if (Takes(',')) {
      while (Takes(' ')) {
      }
      hole.width = Takes('-') ? -Number() : Number();
    }
    if (Takes(':')) {
      hole.formatStart = static_cast<int32_t>(at);
      for (; at < _format.size(); ++at) {
        if (_format[at] != '{' && _format[at] != '}') continue;
        // In "{{{0:X}}}" the first closing brace is the hole's; only a format that opened one closes it.
        const bool isEscape = _format.substr(at).starts_with(_open ? u"}}" : u"{{");
        if (!isEscape) break;
        _open = !_open;
        ++at;
      }
      hole.formatLength = static_cast<int32_t>(at) - hole.formatStart;
    }
    if (!Takes('}')) Refuse();
    return hole;
  }

  [[noreturn]] static void Refuse() { throw FormatException("Input string was not in a correct format."); }

  size_t at;

 private:
  bool Takes(char16_t unit) { return at < _format.size() && _format[at] == unit && ++at; }

  int32_t Number() {
    const size_t start = at;
    int32_t number = 0;
    for (; at < _format.size() && _format[at] >= '0' && _format[at] <= '9' && number < 1'000'000; ++at) {
      number = number * 10 + _format[at] - '0';
    }
    if (at == start) Refuse();
    while (Takes(' ')) {
    }
    return number;
  }

  View _format;
  bool _open = false;
};

bool AppendPlain(Thread& thread, Builder* self, const Hole& hole, ArrayObject* arguments) {
  if (!arguments || hole.index >= arguments->length || hole.width != 0 || hole.formatLength != 0) return false;
  PlainText text;
  if (!text.Read(thread, arguments->Data<Object*>()[hole.index])) return false;
  self->Append(thread, text.view);
  return true;
}

bool AppendUpToHole(Thread& thread, Builder* self, StringObject* format, ArrayObject* arguments, int32_t* at,
                    Hole* hole) {
  const View text = format->View();
  for (auto start = static_cast<size_t>(*at);;) {
    size_t brace = start;
    while (brace < text.size() && text[brace] != '{' && text[brace] != '}') ++brace;
    const bool isEscape = brace + 1 < text.size() && text[brace + 1] == text[brace];
    self->Append(thread, text.substr(start, brace - start + isEscape));
    if (brace == text.size()) return false;
    start = brace + 2;
    if (isEscape) continue;
    if (text[brace] == '}') HoleReader::Refuse();
    HoleReader reader(text, brace + 1);
    *hole = reader.Read();
    start = reader.at;
    if (AppendPlain(thread, self, *hole, arguments)) continue;
    *at = static_cast<int32_t>(start);
    return true;
  }
}

const Natives builders("System.Text.StringBuilder",
                       {{"AppendText", Native<AppendText>},
                        {"AppendUnits", Native<AppendUnits>},
                        {"AppendRepeated", Native<AppendRepeated>},
                        {"AppendInteger", Native<AppendInteger>},
                        {"Splice", Native<Splice>},
                        {"AppendUpToHole", Native<AppendUpToHole>}});

}  // namespace
}  // namespace Engine::Hot
