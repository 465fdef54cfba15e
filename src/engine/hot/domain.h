#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/core/call_stack.h"
#include "engine/core/value.h"
#include "engine/hot/adaptor.h"
#include "engine/hot/options.h"

namespace Engine::Hot {

class Runtime;

/// One assembly of hot code with all that belongs to it: its classes, its statics, its heap.
///
///     Domain domain;
///     domain.Load(ViewOf(bytes));
///     Value lamp = domain.Instantiate("Bedroom.Lamp");
///     domain.Invoke(*lamp.Type()->FindMethod("Switch", 1), lamp, {true});
///
/// Hot classes are entries of the type table like any other, and their objects are `Value`s: one keeps its object alive,
/// a `weak_ptr` to its `Shared()` doesn't. Both may be kept for ever. Once the domain is disposed, whatever would run hot
/// code throws `ObjectDisposedException`; an entry then serves the next domain that loads the very same assembly.
///
/// An entry has its bases and members once it was asked for, has crossed the border, or is the type of public data of one
/// that has them. The type of a parameter, say, has only its name and kind before that.
///
/// Any thread may call; they take turns.
class Domain {
 public:
  explicit Domain(Options options = {});
  Domain(const Domain&) = delete;
  ~Domain();  ///< Disposes the domain.

  /// Begins to read the library that all domains share, on another thread. Otherwise the first domain waits for that.
  static void Prepare();

  Text name;  ///< A name for the domain, which its owner may choose.

  /// Loads the domain's assembly, of which there is only one. Throws a `BadImageFormatException` that says what is
  /// wrong with the bytes. No hot code is run yet.
  void Load(std::string_view assembly);
  /// The reasons why methods of the assembly can't run and objects of its classes can't be made, one a line. Generic code
  /// is only searched for what is missing or refused: whether it is safe depends on the types for which it is used.
  std::vector<Text> Check();
  /// Runs the assembly's `Main`, waits for a task that it returns and for foreground threads, and gives the exit code.
  int RunMain(std::span<const Text> arguments);

  /// Makes this the main sub-app's domain. What its code sets in the host holds for the whole app.
  void SetMain();
  /// From now on, nothing that the domain's code has installed in the host counts. The code itself goes on.
  void Leave();
  /// Ends the domain, with all that its code has made, kept and set in the host: see `HotCode`. Any thread may call this,
  /// even inside a call from hot code. Hot code that is running ends at its next loop or call.
  void Dispose();
  bool IsDisposed() const;

  const TypeInfo* GetType(std::string_view fullName);  ///< The assembly's type with this name, or null.
  std::vector<const TypeInfo*> LoadedTypes();          ///< In the assembly's order, without those that can't be loaded.
  bool Owns(const Value& value) const;  ///< Whether this is a hot object of the domain, or its adaptor object.

  /// The instance itself, made by the first constructor that takes these arguments; none when there is no such class.
  Value Instantiate(std::string_view fullName, std::vector<Value> arguments = {});
  /// Like `MethodInfo::Invoke`, but errors arrive as they were thrown. After disposal it warns and gives none.
  Value Invoke(const MethodInfo& method, const Value& instance, std::vector<Value> arguments = {});

  /// Lets hot classes implement or derive from the `Adapted` types, through objects of the class `A`. A second adaptor
  /// for one type is an `InvalidOperationException`.
  template <class A, class... Adapted>
  void RegisterAdaptor() {
    RegisterAdaptor(AdaptorKind::Of<A, Adapted...>());
  }
  void RegisterAdaptor(AdaptorKind kind);

  /// Lets hot code hand the host delegates of this signature. Repeats do no harm.
  template <class Signature>
  void RegisterDelegate() {
    RegisterDelegate(TypeOf<Delegate<Signature>>());
  }
  void RegisterDelegate(const TypeInfo& type);
  /// Lets hot code hand the host delegates of every signature that a member of the host asks for.
  void RegisterAllDelegates();

  /// Where hot code calls this method of the host, `handler` runs instead. The first for a method counts, and a method
  /// that wasn't found is passed over.
  using Redirection = Delegate<Value(const Value& self, std::span<const Value> arguments)>;
  void Redirect(const MethodInfo* method, Redirection handler);

  /// Where the calling thread is in this domain's code, for a host method that was called from there; else empty.
  Text StackText();
  Text LocalsText();  ///< "count = 3", one a line.
  Text ThisText();
  /// What a log writes between a hot stack and the host's own.
  static constexpr std::string_view kEndOfStack = CallStack::kEndOfHotCode;

  /// Frees all objects that are no longer used. The heap also does this by itself in small steps; call this during a
  /// loading screen.
  void Collect();

  Runtime& Inside() const { return *_runtime; }  ///< For tests and measurements.

 private:
  std::shared_ptr<Runtime> _runtime;
};

/// The hot object itself, given it or its adaptor object; none for anything else. It converts to all that its adaptor
/// objects are, so this call, not `Is`, tells it from an object of the host.
Value InterpretedInstance(const Value& value);
/// What the host gets when hot code hands it this instance: the adaptor object, if its class has one. Anything else stays
/// as it is.
Value HostSide(const Value& value);

}  // namespace Engine::Hot
