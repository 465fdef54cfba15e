#pragma once

#include "engine/hot/natives/strings.h"
#include "engine/hot/runtime.h"

namespace Engine::Hot {

/// The text of an object, where that is known without running hot code.
class PlainText {
 public:
  /// False for all but null, strings, characters and the usual integers.
  bool Read(Thread& thread, Object* object) {
    if (!object) return true;
    const Class& type = *object->type;
    if (type.form == Class::Form::String) view = static_cast<StringObject*>(object)->View();
    else if (type.form != Class::Form::Primitive) return false;
    else if (type.kind == Kind::Int32) view = _digits.Set(*object->Boxed<int32_t>());
    else if (type.kind == Kind::Int64) view = _digits.Set(*object->Boxed<int64_t>());
    else if (&type == &thread.runtime.loader->Known().character) view = {object->Boxed<char16_t>(), 1};
    else return false;
    return true;
  }

  std::u16string_view view;

 private:
  IntegerText _digits;
};

}  // namespace Engine::Hot
