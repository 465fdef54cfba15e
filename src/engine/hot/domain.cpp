#include "engine/hot/domain.h"

#include "engine/hot/natives/natives.h"
#include "engine/hot/runtime.h"

namespace Engine::Hot {
namespace {

/// All methods that need no type arguments and have code.
template <class Each>
void ForEachMethod(const Cil::Image& image, const Each& each) {
  for (const Cil::TypeDef& type : image.Types()) {
    for (const Cil::MethodDef& method : type.methods) {
      if (type.typeParameters.empty() && method.typeParameters.empty() && !method.code.empty()) each(method);
    }
  }
}

Method& GuestMethod(Runtime& runtime, const Cil::MethodDef& method) {
  return runtime.loader->Of(*method.owner, Origin::Guest).MethodOf(method);
}

const Cil::Image& GuestOf(Runtime& runtime) {
  if (!runtime.loader->Guest()) throw InvalidOperationException("The domain has no assembly.");
  return *runtime.loader->Guest();
}

void RunEntryPoint(Thread& thread, std::span<const Text> arguments) {
  Runtime& runtime = thread.runtime;
  const Cil::MethodDef* entry = GuestOf(runtime).EntryPoint();
  if (!entry) throw MissingMethodException("The assembly has no Main.");
  Method& main = GuestMethod(runtime, *entry);
  const KnownClasses& known = runtime.loader->Known();
  Class& texts = runtime.loader->ArrayOf(known.string);
  const Signature& signature = main.GetSignature();
  const bool takesTexts = signature.parameters.size() == 1 && signature.parameters[0].type == &texts;
  if (!main.IsStatic() || !(takesTexts || signature.parameters.empty()))
    throw InvalidProgramException(fmt::format("{} can't be an entry point.", main.FullName()));

  Call call(thread, main);
  if (takesTexts) {
    ArrayObject* given = runtime.heap->NewArray(texts, std::ssize(arguments));
    for (size_t i = 0; i < arguments.size(); ++i) given->Data<Object*>()[i] = ToString(*runtime.heap, arguments[i]);
    WriteSlot(call.Argument(0), given);
  }
  void* result = call.Run();
  if (signature.result == &known.int32) runtime.exitCode = *static_cast<int32_t*>(result);
}

}  // namespace

Domain::Domain(Options options) : _runtime(std::make_shared<Runtime>(std::move(options))) {}

Domain::~Domain() { Dispose(); }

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
  });
  // A method that fails here fails again when it is called, where hot code can catch that.
  if (_runtime->options.jitFlags & Options::kCompileAtLoad) Check();
}

std::vector<Text> Domain::Check() {
  std::vector<Text> faults;
  Visit(*_runtime, [&](Thread&) {
    ForEachMethod(GuestOf(*_runtime), [&](const Cil::MethodDef& method) {
      try {
        Compile(*_runtime, GuestMethod(*_runtime, method));
      } catch (const Exception& error) {
        faults.push_back(error.Message());
      }
    });
  });
  return faults;
}

int Domain::RunMain(std::span<const Text> arguments) {
  Visit(*_runtime, [&](Thread& thread) {
    try {
      RunEntryPoint(thread, arguments);
    } catch (const Aborted&) {
      // `Environment.Exit`, or the host has had enough.
    }
  });
  return _runtime->exitCode;
}

void Domain::Dispose() { _runtime->threads.Dispose(); }

bool Domain::IsDisposed() const { return _runtime->isDisposed; }

}  // namespace Engine::Hot
