/*
 * Changes the text of a `StringBuilder` in place. Appending goes through `Extend`, which grows the
 * buffer when needed, moves the length on and gives the place to write to. Each native returns the
 * builder itself, so that calls can be chained.
 */
#include "engine/hot/natives/string_builder.h"

#include <algorithm>

#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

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
  // The count is negative when more goes than comes, and then the length just shrinks. Extending
  // may replace the buffer, so `Data()` is read only afterwards.
  self->Extend(thread, inserted->length - count);
  char16_t* place = self->Data() + start;
  // Replacing 3 units at 1 of "abcdef" by "X" moves "ef" from 4 to 2 and gives "aXef". The two
  // ranges may overlap, hence `memmove`.
  std::memmove(place + inserted->length, place + count, behind * sizeof(char16_t));
  Put(place, inserted->View());
  return self;
}

const Natives builders("System.Text.StringBuilder",
                       {{"AppendText", Native<AppendText>},
                        {"AppendUnits", Native<AppendUnits>},
                        {"AppendRepeated", Native<AppendRepeated>},
                        {"AppendInteger", Native<AppendInteger>},
                        {"Splice", Native<Splice>}});

}  // namespace
}  // namespace Engine::Hot
