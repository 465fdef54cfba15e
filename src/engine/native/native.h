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

/// Thrown when the shell has no such class or method, doesn't take these arguments, or has failed.
ENGINE_ERROR(Engine, NativeException, Exception)

/// A class or an object of the shell.
class NativeObject {
  REFLECT()
 public:
  virtual ~NativeObject() = default;
  /// Calls a method and returns when the shell has answered. Arguments and results keep their exact type: a bool, an
  /// `int32_t`, a float, a text, another `NativeObject`, a `NativeListener`, or an `Action<>`.
  virtual Value Call(const Text& method, const Array<Value>& arguments = {}) = 0;
};
using NativeObjectPtr = std::shared_ptr<NativeObject>;

/// Implements an interface of the shell. A derived class has a method for each one of that interface, with the same
/// name.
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
  virtual NativeObjectPtr FindClass(const Text& name) = 0;  ///< The class with this name, or none.
  virtual NativeObjectPtr Activity() = 0;                   ///< The app's window, as the device knows it.
};
void Install(std::shared_ptr<IShell> shell);  ///< Installs a shell. None removes the present one.
bool HasShell();

// Without a shell these throw a `NativeException`, as for a class that it lacks.
NativeObjectPtr Class(const Text& name);
NativeObjectPtr Activity();

/// Lets the main thread deliver a message in its next turn, never inside the call that the shell is answering. A method
/// without a parameter also gets messages with data, unless the component has an overload that takes a text.
void Send(Text object, Text method, Text data = nullptr);

/// How many messages have been sent so far. `CurrentMessage` is the number of the one that is being delivered, or 0. A
/// message that was sent before a request can't be the answer to it.
uint64_t SentMessages();
uint64_t CurrentMessage();

}  // namespace Native
}  // namespace Engine
