/*
 * Translates between the host's type table and the classes of a domain, in both directions, and
 * remembers what it has worked out. Types with arguments are resolved from the inside out, as each
 * direction calls the border again for the arguments. The rest binds native methods, brings shared
 * containers up to date around calls from the host, and finds classes and methods of the library.
 */
#include "engine/hot/border/border.h"

#include "engine/core/console.h"
#include "engine/core/dictionary_types.h"
#include "engine/hot/border/crossing.h"

namespace Engine::Hot {
namespace {

/// The host's names that the class library has in another namespace.
constexpr std::pair<std::string_view, std::string_view> kOtherNames[] = {
    {"System.AmbiguousMatchException", "System.Reflection.AmbiguousMatchException"},
    {"System.TargetInvocationException", "System.Reflection.TargetInvocationException"},
};

// Turns a failed load into null, so that callers can go on to the host's own definition. Other
// exceptions pass through.
Class* InLibrary(Loader& loader, std::string_view name) {
  for (auto [hosts, librarys] : kOtherNames) {
    if (name == hosts) name = librarys;
  }
  try {
    return &loader.Library(name);
  } catch (const TypeLoadException&) {
    return nullptr;
  }
}

// The order matters: containers and other generic types first, then enums, then the library's own
// class, and a class of the host only when the library has none.
Class& WorkOutClass(Runtime& runtime, const TypeInfo& type) {
  Loader& loader = *runtime.loader;
  if (const std::optional<Generic> generic = GenericOf(type)) {
    std::vector<Class*> arguments;
    for (const TypeInfo* argument : generic->arguments) arguments.push_back(&runtime.border->ClassOf(*argument));
    // An empty name stands for an array, whose only argument is the item type.
    if (generic->name.empty()) return loader.ArrayOf(*arguments[0]);
    Class& named = loader.Library(generic->name);
    return arguments.empty() ? named : loader.Instance(named, std::move(arguments));
  }
  // Enums of this domain don't get here, because `ClassOf` asks the guests first. Any other one is
  // just its underlying number.
  if (type.IsEnum() && !type.native) return runtime.border->ClassOf(*type.underlying);  // of another domain
  if (Class* standard = IsStandard(type) ? InLibrary(loader, type.fullName) : nullptr) return *standard;
  const HostType& definition = DefinitionOf(type);
  Class* nearest = definition.fullName.starts_with("System.") ? InLibrary(loader, definition.fullName) : nullptr;
  return nearest ? *nearest : loader.Of(definition, Origin::Host);
}

// The reverse of `WorkOutClass`. Null for a guest's class makes `Mention` turn to the guests.
const TypeInfo* WorkOutEntry(Runtime& runtime, Class& type) {
  Border& border = *runtime.border;
  if (type.form == Class::Form::Array) return type.rank == 0 ? &Types::ArrayOf(border.Mention(*type.element)) : nullptr;
  if (!type.definition || type.origin == Origin::Guest || type.form == Class::Form::Open) return nullptr;
  if (type.origin == Origin::Host) return HostType::Of(*type.definition).entry;
  if (type.form == Class::Form::Delegate) return RegisteredDelegate(runtime, type.fullName);

  std::string_view name = type.definition->fullName;
  // The definition's name is the same for every instance, so `List<int>` and `List<string>` both
  // match, and the argument tells them apart. `Mention` suffices for it, so a hot class may
  // contain a list of itself without being described endlessly.
  if (name == "System.Collections.Generic.List`1") return &Types::ListOf(border.Mention(*type.arguments[0]));
  if (name == "System.Collections.Generic.Dictionary`2")
    return &Types::DictionaryOf(border.Mention(*type.arguments[0]), border.Mention(*type.arguments[1]));
  if (name == "System.Threading.Tasks.Task") return &TaskTypeFor(nullptr);
  if (name == "System.Threading.Tasks.Task`1") return &TaskTypeFor(&border.Mention(*type.arguments[0]));
  for (auto [hosts, librarys] : kOtherNames) {
    if (name == librarys) name = hosts;
  }
  return FindMarked(name);
}

/// A container is described by the classes of its keys and its items.
void DescribeWithItems(Guests& guests, const TypeInfo& entry) {
  // For a dictionary from strings to lists of a hot class, this goes down through the list and
  // describes that class; the strings have no class behind them and are left alone.
  if (entry.container) {
    for (const TypeInfo* item : entry.genericArguments) DescribeWithItems(guests, *item);
  } else if (Class* described = guests.ClassBehind(entry)) {
    guests.Describe(*described);
  }
}

}  // namespace

// An entry without an assembly isn't offered by name.
const Cil::TypeDef* Border::FindType(std::string_view fullName) {
  const TypeInfo* type = FindMarked(fullName);
  return type && type->assembly ? &DefinitionOf(*type) : nullptr;
}

void Border::Bind(Method& method) {
  const Binding& binding = HostType::Behind(*method.definition);
  if (binding.address) BindData(_runtime, method, binding);
  else BindCall(_runtime, method, binding);
}

// `WorkOutClass` may come back here for arguments and add to the map, so the result goes in by a
// new insertion and no iterator is kept across the call.
Class& Border::ClassOf(const TypeInfo& type) {
  if (auto known = _classes.find(&type); known != _classes.end()) return *known->second;
  if (Class* own = _runtime.guests->ClassBehind(type)) return *own;
  Class& found = WorkOutClass(_runtime, type);
  // Entries that are made at run time may come to mean something else.
  if (type.native) _classes.emplace(&type, &found);
  return found;
}

// A remembered null is an answer too, and saves working it out again.
const TypeInfo* Border::EntryOf(Class& type) {
  if (auto known = _entries.find(&type); known != _entries.end()) return known->second;
  const TypeInfo* entry = WorkOutEntry(_runtime, type);
  if (entry || type.form != Class::Form::Delegate) _entries.emplace(&type, entry);  // it may yet be registered
  return entry;
}

const TypeInfo& Border::Mention(Class& type) {
  const TypeInfo* own = EntryOf(type);
  return own ? *own : _runtime.guests->Mention(type);
}

// The host's entry for a list is complete, but a hot class among its items may still lack its
// members, so these are described as well.
const TypeInfo& Border::TypeOf(Class& type) {
  const TypeInfo& entry = Mention(type);
  DescribeWithItems(*_runtime.guests, entry);
  return entry;
}

// Exceptions leave this one, as the call from the host has yet to begin.
void Border::TakeOver(Thread& thread) {
  if (arrayChanges->HasAny()) SettleArrays(thread);
  if (hasLoans) SettleLoans(thread);
}

// The call is over by now, so errors go to the console and don't replace its outcome. As this is
// `noexcept`, a new kind of exception from `SettleArrays` needs a handler of its own here.
void Border::HandOver(Thread& thread) noexcept {
  try {
    SettleArrays(thread);
  } catch (const Aborted&) {
    // Nobody will look at them.
  } catch (const Thrown& thrown) {
    Console::Exception(*ToHost(thread, *thrown.exception));
  } catch (const Exception& error) {
    Console::Exception(error);
  }
}

// Begins with the class itself. For a hot class derived from `List<string>`, the name of the open
// list gives the instance with `string` as its argument.
Class* StandardBase(Class& type, std::string_view name) {
  for (Class* base = &type; base; base = base->Base()) {
    if (base->origin == Origin::Library && base->definition && base->definition->fullName == name) return base;
  }
  return nullptr;
}

// The class must have a method of this name, as the search result is used at once. The first one
// answers, so overloads can't be told apart.
Method& Glue(Runtime& runtime, std::string_view className, std::string_view name, std::vector<Class*> arguments) {
  Class& named = runtime.loader->Library(className);
  Class& owner = arguments.empty() ? named : runtime.loader->Instance(named, std::move(arguments));
  return owner.MethodOf(*std::ranges::find(owner.definition->methods, name, &Cil::MethodDef::name));
}

}  // namespace Engine::Hot
