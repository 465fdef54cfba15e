#include "engine/hot/border/border.h"

#include "engine/hot/runtime.h"

namespace Engine::Hot {

struct Border::State {
  Runtime& runtime;
};

Border::Border(Runtime& runtime) : _state(new State{runtime}) {}
Border::~Border() = default;

const Cil::TypeDef* Border::FindType(std::string_view) { return nullptr; }
void Border::Bind(Method& method) { throw MissingMethodException(method.FullName()); }
Method* Border::Accessor(Field&, Use) { return nullptr; }

Class& Border::ClassOf(const TypeInfo& type) {
  Class* found = _state->runtime.loader->Find(type.FullName());
  if (found && found->origin == Origin::Library) return *found;
  if (type.Base()) return ClassOf(*type.Base());
  throw NotSupportedException(fmt::format("Hot code has no type for {}.", type.FullName()));
}

const TypeInfo* Border::EntryOf(Class& type) {
  return type.origin == Origin::Library ? Types::Find(type.fullName) : nullptr;
}

const TypeInfo& Border::TypeOf(Class& type) {
  const TypeInfo* own = EntryOf(type);
  return own ? *own : _state->runtime.guests->Describe(type);
}

Value Border::ToValue(Thread&, Class&, const void*, const Storage*) { throw NotImplementedException(); }
void Border::FromValue(Thread&, Class&, const Value&, void*) { throw NotImplementedException(); }
void Border::RegisterDelegate(const TypeInfo&) { throw NotImplementedException(); }
void Border::Redirect(const MethodInfo&, Redirection) { throw NotImplementedException(); }

}  // namespace Engine::Hot
