#pragma once

#include "engine/core/value.h"

/// The native shell: the program around the engine that owns the device's own screens, accounts and permissions. Its
/// classes and their methods are known by name only.
///
///     Text language = Native::Class("com.example.Device")->Call("getLanguage").As<Text>();
///     Native::Class("com.example.Shop")->Call("buy", {"crown", 3, 1.5f});
///
/// The shell answers later with a message to a scene object. Each component there that has a method of that name gets it:
///
///     class ShopPanel : public Component {
///       REFLECT()
///       void OnBought(const Text& item);
///     };
///     Native::Send("Shop", "OnBought", "crown");       // so says the shell, from any thread
namespace Engine {

/// The shell has no such class or method, doesn't take these arguments, or has failed.
ENGINE_ERROR(Engine, NativeException, Exception)

/// A class or an object of the shell.
class NativeObject {
  REFLECT()
 public:
  virtual ~NativeObject() = default;
  /// Returns when the shell has answered. Arguments and results keep their exact type: a bool, an `int32_t`, a float, a
  /// text, another `NativeObject`, a `NativeListener`, or an `Action<>`.
  virtual Value Call(const Text& method, const Array<Value>& arguments = {}) = 0;
};
using NativeObjectPtr = std::shared_ptr<NativeObject>;

/// Implements an interface of the shell's. Derived classes have a method for each of the interface's, under its name.
class NativeListener {
  REFLECT()
 public:
  explicit NativeListener(Text interfaceName) : _interfaceName(std::move(interfaceName)) {}
  virtual ~NativeListener() = default;

  PROPERTY const Text& InterfaceName() const { return _interfaceName; }
  /// For the shell, which calls it on a thread of its own.
  HIDDEN Value Call(std::string_view method, const Array<Value>& arguments);

 private:
  HIDDEN Text _interfaceName;
};

namespace Native {

/// What a shell offers. The program installs one before it starts the app; tools run without.
class IShell {
 public:
  virtual ~IShell() = default;
  virtual NativeObjectPtr FindClass(const Text& name) = 0;  ///< None when there is no such class.
  virtual NativeObjectPtr Activity() = 0;                   ///< The app's window, as the device knows it.
};
void Install(std::shared_ptr<IShell> shell);  ///< None takes it away again.
bool HasShell();

// Without a shell these throw a `NativeException`, as for a class that it lacks.
NativeObjectPtr Class(const Text& name);
NativeObjectPtr Activity();

/// Has the main thread deliver a message in its next turn: never inside the call that the shell is answering. A method
/// without a parameter hears messages with data, too, unless there is one with a text.
void Send(Text object, Text method, Text data = nullptr);

/// The messages sent so far, and which of them is being delivered: 0 outside of a delivery. What was sent before a
/// request can't be its answer.
uint64_t SentMessages();
uint64_t CurrentMessage();

}  // namespace Native
}  // namespace Engine
