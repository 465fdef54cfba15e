#include "engine/hot/natives/natives.h"

/// What `System.Type` asks of its class. Types are never null here: the library sees to that.
namespace Engine::Hot {
namespace {

Object* TypeObject(Thread& thread, Class* type) { return type ? TypeObjectOf(thread.runtime, *type) : nullptr; }

StringObject* TextOf(Thread& thread, Object* self) { return ToString(*thread.runtime.heap, ClassOf(self)->fullName); }
int32_t FormOf(Object* self) { return static_cast<int32_t>(ClassOf(self)->form); }
int32_t OriginOf(Object* self) { return static_cast<int32_t>(ClassOf(self)->origin); }
int32_t RankOf(Object* self) { return ClassOf(self)->rank; }
bool IsVisible(Object* self) { return ClassOf(self)->IsVisible(); }
Object* ElementOf(Thread& thread, Object* self) { return TypeObject(thread, ClassOf(self)->element); }
Object* BaseOf(Thread& thread, Object* self) { return TypeObject(thread, ClassOf(self)->Base()); }
ArrayObject* InterfacesOf(Thread& thread, Object* self) {
  return TypeObjectsOf(thread.runtime, ClassOf(self)->Interfaces());
}
ArrayObject* ArgumentsOf(Thread& thread, Object* self) {
  return TypeObjectsOf(thread.runtime, ClassOf(self)->arguments);
}
bool Accepts(Object* self, Object* other) { return ClassOf(self)->Accepts(*ClassOf(other)); }

Object* DefinitionOf(Thread& thread, Object* self) {
  Class& type = *ClassOf(self);
  return TypeObject(thread, type.definition ? &type.loader->Of(*type.definition, type.origin) : &type);
}

Object* OuterOf(Thread& thread, Object* self) {
  Class& type = *ClassOf(self);
  const Cil::TypeDef* outer = type.definition ? type.definition->owner : nullptr;
  return TypeObject(thread, outer ? &type.loader->Of(*outer, type.origin) : nullptr);
}

Object* Instance(Thread& thread, Object* self, ArrayObject* arguments) {
  return TypeObject(thread, &thread.runtime.loader->Instance(*ClassOf(self), ClassesOf(*arguments)));
}

Object* ArrayOf(Thread& thread, Object* self, int32_t rank) {
  return TypeObject(thread, &thread.runtime.loader->ArrayOf(*ClassOf(self), rank));
}

Object* ReferenceTo(Thread& thread, Object* self) {
  return TypeObject(thread, &thread.runtime.loader->ReferenceTo(*ClassOf(self)));
}

Object* FindByName(Thread& thread, StringObject* name) {
  return TypeObject(thread, thread.runtime.loader->Find(ToText(name)));
}

const Cil::Image& GuestOf(Thread& thread) {
  if (!thread.runtime.loader->Guest()) throw InvalidOperationException("The domain has no assembly.");
  return *thread.runtime.loader->Guest();
}

StringObject* GuestName(Thread& thread) { return ToString(*thread.runtime.heap, GuestOf(thread).Name()); }

StringObject* GuestVersion(Thread& thread) {
  return ToString(*thread.runtime.heap, fmt::format("{}", fmt::join(GuestOf(thread).Version(), ".")));
}

const std::span<const Cil::Attribute>* GuestAttributes(Thread& thread) { return GuestOf(thread).Attributes(); }

ArrayObject* GuestTypes(Thread& thread) {
  std::vector<Class*> types;
  for (const Cil::TypeDef& definition : GuestOf(thread).Types()) {
    try {
      Class& type = thread.runtime.loader->Of(definition, Origin::Guest);
      type.Interfaces();
      types.push_back(&type);
    } catch (const TypeLoadException&) {
      // A class whose ancestry we lack would fail every search among the others.
    }
  }
  return TypeObjectsOf(thread.runtime, types);
}

/// Each name is followed by a NUL.
StringObject* ResourceNames(Thread& thread) {
  std::string all;
  for (const Cil::Resource& resource : GuestOf(thread).Resources()) all.append(resource.name).push_back('\0');
  return ToString(*thread.runtime.heap, Text(all));
}

ArrayObject* ResourceBytes(Thread& thread, int32_t index) {
  const std::string_view bytes = GuestOf(thread).Resources()[index].bytes;
  Loader& loader = *thread.runtime.loader;
  ArrayObject* copy = thread.runtime.heap->NewArray(loader.ArrayOf(loader.Known().uint8), std::ssize(bytes));
  std::ranges::copy(bytes, copy->Data<char>());
  return copy;
}

const Natives types(
    "System.Type",
    {{"GetTypeFromHandle", Native<TypeObject>},
     {"get_Text", Native<TextOf>},
     {"get_Form", Native<FormOf>},
     {"get_Origin", Native<OriginOf>},
     {"get_Rank", Native<RankOf>},
     {"get_IsReachable", Native<IsVisible>},
     {"get_Element", Native<ElementOf>},
     {"get_Base", Native<BaseOf>},
     {"get_Interfaces", Native<InterfacesOf>},
     {"get_Arguments", Native<ArgumentsOf>},
     {"get_Definition", Native<DefinitionOf>},
     {"get_Outer", Native<OuterOf>},
     {"Accepts", Native<Accepts>},
     {"Instance", Native<Instance>},
     {"ArrayOf", Native<ArrayOf>},
     {"MakeByRefType", Native<ReferenceTo>},
     {"Find", Native<FindByName>}});
const Natives assemblies("System.Reflection.Assembly",
                         {{"GuestName", Native<GuestName>},
                          {"GuestVersion", Native<GuestVersion>},
                          {"GuestAttributes", Native<GuestAttributes>},
                          {"GuestTypes", Native<GuestTypes>},
                          {"ResourceNames", Native<ResourceNames>},
                          {"ResourceBytes", Native<ResourceBytes>}});

}  // namespace
}  // namespace Engine::Hot
