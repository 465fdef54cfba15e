#include "engine/hot/domain.h"

#include "engine/content/hot_classes.h"
#include "engine/hot/border/guests/instance.h"
#include "engine/hot/border/guests/thunks.h"
#include "engine/hot/border/guests/value_call.h"
#include "engine/hot/border/host/companions.h"
#include "engine/hot/border/scratch.h"
#include "engine/hot/natives/natives.h"
#include "engine/hot/runtime.h"
#include "engine/hot/translator/routine.h"
#include "engine/hot/types/state.h"
#include "engine/scene/hot_code.h"
#include "engine/tasks/workers.h"

namespace Engine::Hot {
namespace {

/// What a check takes for type arguments.
std::vector<Class*> ExamplesOf(Loader& loader, std::span<const Cil::TypeParameter> parameters) {
  std::vector<Class*> examples;
  for (const Cil::TypeParameter& parameter : parameters)
    examples.push_back(parameter.isValueType ? &loader.Known().int32 : &loader.Known().object);
  return examples;
}

Class& ExampleOf(Loader& loader, const Cil::TypeDef& type) {
  Class& defined = loader.Of(type, Origin::Guest);
  return type.typeParameters.empty() ? defined : loader.Instance(defined, ExamplesOf(loader, type.typeParameters));
}

/// What a method uses that is missing or refused.
std::vector<std::string> Examine(Runtime& runtime, const Cil::MethodDef& method) {
  Loader& loader = *runtime.loader;
  Method& example = ExampleOf(loader, *method.owner).MethodOf(method, ExamplesOf(loader, method.typeParameters));
  if (!example.arguments.empty() || !example.owner->arguments.empty()) return FindGaps(runtime, example);
  Compile(runtime, example);
  return GapsOf(example);
}

const Cil::Image& GuestOf(Runtime& runtime) {
  if (!runtime.loader->Guest()) throw InvalidOperationException("The domain has no assembly.");
  return *runtime.loader->Guest();
}

const TypeInfo* FindType(Runtime& runtime, std::string_view fullName) {
  return Visit(runtime, [&](Thread&) -> const TypeInfo* {
    const Cil::TypeDef* type = GuestOf(runtime).Find(fullName);
    return type ? &runtime.guests->Describe(runtime.loader->Of(*type, Origin::Guest)) : nullptr;
  });
}

void RunEntryPoint(Thread& thread, std::span<const Text> arguments) {
  Runtime& runtime = thread.runtime;
  const Cil::MethodDef* entry = GuestOf(runtime).EntryPoint();
  if (!entry) throw MissingMethodException("The assembly has no Main.");
  Method& main = runtime.loader->Of(*entry->owner, Origin::Guest).MethodOf(*entry);
  const KnownClasses& known = runtime.loader->Known();
  Class& texts = runtime.loader->ArrayOf(known.string);
  const Signature& signature = main.GetSignature();
  const bool takesTexts = signature.parameters.size() == 1 && signature.parameters[0].type == &texts;
  if (!main.IsStatic() || !(takesTexts || signature.parameters.empty()))
    throw InvalidProgramException(fmt::format("{} can't be an entry point.", main.FullName()));

  const Rooted given(thread, runtime.heap->NewArray(texts, std::ssize(arguments)));
  for (size_t i = 0; i < arguments.size(); ++i) given->Data<Object*>()[i] = ToString(*runtime.heap, arguments[i]);
  Class& environment = runtime.loader->Library("System.Environment");
  Invoke(thread, *environment.FindMethod("BeforeMain", 1), given.Get());

  // Before `Main` is translated, so that the class's read-only fields are constants there.
  Initialize(thread, *main.owner);
  Call call(thread, main);
  if (takesTexts) WriteSlot(call.Argument(0), given.Get());
  void* result = call.Run();
  if (signature.result == &known.int32) runtime.exitCode = *static_cast<int32_t*>(result);
  Object* task = signature.result->kind == Kind::Object ? *static_cast<Object**>(result) : nullptr;
  Invoke(thread, *environment.FindMethod("AfterMain", 1), task);
}

/// Whether a call with these arguments means this constructor.
bool Takes(Runtime& runtime, Method& constructor, std::span<const Value> arguments) {
  const auto parameters = std::span(constructor.GetSignature().parameters).subspan(1);
  return std::ranges::equal(parameters, arguments, [&](const Parameter& parameter, const Value& value) {
    Class& type = *parameter.type;
    if (!value) return !type.IsValueType() || type.form == Class::Form::Nullable;
    Object* own = runtime.guests->Behind(value);
    return type.Accepts(own ? *own->type : runtime.border->ClassOf(*value.Type()));
  });
}

/// The lines that `describe` makes of the variables of the hot method that has called the host.
template <class Describe>
Text DescribeVariables(Runtime& runtime, const Describe& describe) {
  if (runtime.isDisposed) return "";
  return Visit(runtime, [&](Thread& thread) {
    std::vector<std::string> lines;
    for (const Watched& variable : VariablesOf(thread)) {
      auto text = [&]() -> Text {
        const bool isReference = variable.type->kind == Kind::Pointer;
        const void* place = isReference ? *static_cast<void**>(variable.value) : variable.value;
        const Value value =
            place ? runtime.border->ToValue(thread, isReference ? *variable.type->element : *variable.type, place)
                  : Value();
        const Value instance = InterpretedInstance(value);
        return value ? (instance ? instance : value).ToText() : "null";
      };
      describe(variable.name, text, lines);
    }
    return Text(fmt::to_string(fmt::join(lines, "\n")));
  });
}

}  // namespace

Domain::Domain(Options options) : _runtime(std::make_shared<Runtime>(std::move(options))) {}

Domain::~Domain() { Dispose(); }

void Domain::Prepare() {
  Workers::Post([] {
    const Domain first;
    Companions::Find("");
  });
}

void Domain::Load(std::string_view assembly) {
  auto image = Cil::Image::Read(assembly);
  for (const Cil::TypeDef& type : image->Types()) {
    for (const Cil::MethodDef& method : type.methods) {
      if (!method.code.empty()) image->Decode(method);
    }
  }
  Visit(*_runtime, [&](Thread&) {
    if (_runtime->loader->Guest()) throw InvalidOperationException("The domain has an assembly already.");
    _runtime->loader->SetGuest(image);
    _runtime->guests->SetAssembly(assembly);
  });
  HotClasses::Add(this, [runtime = std::weak_ptr(_runtime)](std::string_view name) -> const TypeInfo* {
    const auto living = runtime.lock();
    return living && !living->isDisposed ? FindType(*living, name) : nullptr;
  });
  // A method that fails here fails again when it is called, where hot code can catch that.
  if (_runtime->options.jitFlags & Options::kCompileAtLoad) Check();
}

std::vector<Text> Domain::Check() {
  std::vector<Text> faults;
  auto add = [&](const Text& fault) {  // all methods of a class that can't be loaded have the same
    if (std::ranges::find(faults, fault) == faults.end()) faults.push_back(fault);
  };
  Visit(*_runtime, [&](Thread&) {
    const std::span types = GuestOf(*_runtime).Types();
    for (const Cil::TypeDef& type : types) {
      for (const Cil::MethodDef& method : type.methods) {
        if (method.code.empty()) continue;
        try {
          for (const std::string& gap : Examine(*_runtime, method)) add(gap);
          if (method.isVirtual && method.name == "Finalize")
            add(fmt::format("The finalizer of {} is never run.", type.fullName));
        } catch (const Exception& error) {
          add(error.Message());
        }
      }
    }
    for (const Cil::TypeDef& type : types) {
      try {
        Class& checked = ExampleOf(*_runtime->loader, type);
        for (const Cil::Type* interface : type.interfaces) ResolvePart(checked, *interface);
        for (const TypeInfo* base : _runtime->guests->BasesWithoutFacet(checked))
          add(fmt::format("{} can't {} {}, which only classes of the host can.", checked.fullName,
                          base->IsInterface() ? "implement" : "derive from", base->FullName()));
      } catch (const TypeLoadException& error) {
        add(error.Message());
      }
    }
  });
  return faults;
}

int Domain::RunMain(std::span<const Text> arguments) {
  Visit(*_runtime, [&](Thread& thread) {
    try {
      RunEntryPoint(thread, arguments);
    } catch (const Aborted&) {
      // `Environment.Exit`, or the host has had enough.
    } catch (const Thrown& thrown) {
      const Rooted error(thread, thrown.exception);
      Hot::Invoke(thread, *thread.runtime.loader->Library("System.AppDomain").FindMethod("Tell", 1), error.Get());
      throw Thrown{thread.exception = error.Get()};
    }
  });
  return _runtime->exitCode;
}

void Domain::SetMain() { _runtime->guest->SetMain(); }
void Domain::Leave() { _runtime->guest->Leave(); }

void Domain::Dispose() {
  HotClasses::Remove(this);
  _runtime->guest->End();
  _runtime->threads.Dispose();
  _runtime->guest->End();  // once more, for what its last callbacks have made
}

bool Domain::IsDisposed() const { return _runtime->isDisposed; }

const TypeInfo* Domain::GetType(std::string_view fullName) { return FindType(*_runtime, fullName); }

std::vector<const TypeInfo*> Domain::LoadedTypes() {
  std::vector<const TypeInfo*> types;
  Visit(*_runtime, [&](Thread&) {
    for (const Cil::TypeDef& type : GuestOf(*_runtime).Types()) {
      try {
        types.push_back(&_runtime->guests->Describe(_runtime->loader->Of(type, Origin::Guest)));
      } catch (const TypeLoadException&) {
        // `GetType` tells who asks for it.
      }
    }
  });
  return types;
}

bool Domain::Owns(const Value& value) const {
  const Instance* instance = InstanceIn(value);
  return instance && instance->runtime == _runtime;
}

Value Domain::Instantiate(std::string_view fullName, std::vector<Value> arguments) {
  const TypeInfo* type = GetType(fullName);
  if (!type) return {};
  if (type->IsValueType() && arguments.empty()) return type->Create();
  return Visit(*_runtime, [&](Thread& thread) {
    for (const MethodInfo& entry : type->constructors) {
      if (entry.parameters.size() != arguments.size()) continue;
      Method& constructor = Thunks::MethodBehind(thread, entry);
      if (Takes(thread.runtime, constructor, arguments)) return Thunks::Instantiate(thread, constructor, arguments);
    }
    throw MissingMethodException(fmt::format("No constructor of {} takes these arguments.", fullName));
  });
}

Value Domain::Invoke(const MethodInfo& method, const Value& instance, std::vector<Value> arguments) {
  if (IsDisposed()) return WarnOfDisposed(method.name);
  if (!DescriptionOf(*method.declaringType)) {
    try {
      return method.Invoke(instance, arguments);
    } catch (const TargetInvocationException& error) {
      error.InnerException()->Throw();
    }
  }
  return Visit(*_runtime, [&](Thread& thread) {
    Object* self = method.isStatic ? nullptr : _runtime->guests->Behind(instance);
    if (!method.isStatic && instance && !self) Engine::Detail::ThrowInvalidCast(instance, *method.declaringType);
    return CallWithValues(thread, Thunks::MethodBehind(thread, method), self, arguments);
  });
}

void Domain::RegisterAdaptor(AdaptorKind kind) {
  Visit(*_runtime, [&](Thread&) { _runtime->guests->RegisterAdaptor(std::move(kind)); });
}

void Domain::RegisterDelegate(const TypeInfo& type) {
  Visit(*_runtime, [&](Thread&) { _runtime->border->RegisterDelegate(type); });
}

void Domain::RegisterAllDelegates() {
  Visit(*_runtime, [&](Thread&) { _runtime->border->RegisterAllDelegates(); });
}

void Domain::Redirect(const MethodInfo* method, Redirection handler) {
  if (method) Visit(*_runtime, [&](Thread&) { _runtime->border->Redirect(*method, std::move(handler)); });
}

Text Domain::StackText() {
  if (IsDisposed()) return "";
  return Visit(*_runtime, [](Thread& thread) { return Text(Hot::StackText(thread)); });
}

Text Domain::LocalsText() {
  return DescribeVariables(*_runtime, [](std::string_view variable, const auto& text, std::vector<std::string>& lines) {
    if (variable != "this") lines.push_back(fmt::format("{} = {}", variable, text()));
  });
}

Text Domain::ThisText() {
  return DescribeVariables(*_runtime, [](std::string_view variable, const auto& text, std::vector<std::string>& lines) {
    if (variable == "this") lines.push_back(text().String());
  });
}

void Domain::Collect() {
  Visit(*_runtime, [&](Thread&) { _runtime->heap->Collect(); });
}

Value InterpretedInstance(const Value& value) {
  const Instance* instance = InstanceIn(value);
  return instance ? instance->Itself() : Value();
}

Value HostSide(const Value& value) {
  const Instance* instance = InstanceIn(value);
  return instance ? instance->HostSide() : value;
}

}  // namespace Engine::Hot
