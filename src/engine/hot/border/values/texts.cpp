#include "engine/hot/border/values/texts.h"

#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/strings.h"

namespace Engine::Hot {

Texts::Texts(Runtime& runtime) : _heap(*runtime.heap) {
  for (Pairs* pairs : {&_byString, &_byText}) {
    pairs->strings = _heap.NewArray(runtime.loader->ArrayOf(runtime.loader->Known().string), kCount);
    _heap.Keep(*pairs->strings);
  }
}

Text Texts::ToHost(StringObject* string) {
  if (!string || static_cast<size_t>(string->length) > kLongest) return ToText(string);
  const size_t place = Hash(*string) % kCount;
  Object*& known = _byString.strings->Data<Object*>()[place];
  Text& text = _byString.texts[place];
  if (!known || !AreEqual(static_cast<StringObject*>(known), string)) {
    text = ToText(string);
    _heap.Store(known, string);
  }
  return text;
}

StringObject* Texts::ToHot(const Text& text) {
  if (text == nullptr || text.Length() > kLongest) return ToString(_heap, text);
  const char* units = text.View().data();
  const size_t place = reinterpret_cast<uintptr_t>(units) / 16 % kCount;
  Object*& known = _byText.strings->Data<Object*>()[place];
  // The text is kept, so nothing else can lie where it does.
  if (_byText.texts[place].View().data() != units) {
    _heap.Store(known, ToString(_heap, text));
    _byText.texts[place] = text;
  }
  return static_cast<StringObject*>(known);
}

}  // namespace Engine::Hot
