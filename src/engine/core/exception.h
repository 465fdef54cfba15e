#pragma once

#include <exception>
#include <memory>

#include "engine/core/reflect.h"
#include "engine/core/text.h"

/// One family of errors. Thrown by value, caught by reference, kept as `ErrorPtr`:
///
///     try { Load(); }
///     catch (const IOException& error) { Console::Exception(error); }
///     catch (...) { source.SetError(CurrentError()); }
///
/// The names are those that C# code catches. A new kind is one line: `ENGINE_ERROR(System.IO, IOException, Exception)`.
namespace Engine {

class Exception;
class Value;
template <class K, class V, class Hash>
class Dictionary;

using ErrorPtr = std::shared_ptr<const Exception>;

class Exception : public std::exception {
  REFLECT(name("System.Exception"))
 public:
  explicit Exception(Text message = nullptr, ErrorPtr inner = nullptr);
  ~Exception() override;

  PROPERTY virtual Text Message() const;
  PROPERTY ErrorPtr InnerException() const { return _inner; }
  /// The call stack at the place where the error was made, one frame a line.
  PROPERTY virtual Text StackTrace() const;
  HIDDEN Text HostStackTrace() const;  ///< The frames of C++, also where the error has come through hot code.

  /// Notes for reporting the error, which all its copies share. Hot code leaves its stack under "StackTrace".
  HIDDEN Dictionary<Text, Value, std::hash<Text>>& Data() const;

  /// What hot code tells of an error that leaves it. All of it can still be read when the domain is disposed.
  struct Origin {
    Text typeName;
    Text message;
    Text stackTrace;
    ErrorPtr inner;
    std::shared_ptr<const Value> object;  ///< The hot exception, unless the host made the error.
  };
  /// A copy of the same class that shows the type, message, stack and inner error of `origin`.
  HIDDEN ErrorPtr With(Origin origin) const;
  HIDDEN const Origin* GetOrigin() const { return _origin.get(); }

  Text TypeName() const;        ///< The full name of the error's actual class.
  virtual Text ToText() const;  ///< The error's type, message, inner errors and stack.
  const char* what() const noexcept override;

  HIDDEN [[noreturn]] virtual void Throw() const { throw *this; }
  HIDDEN virtual ErrorPtr Share() const { return std::make_shared<Exception>(*this); }

 private:
  struct Common;
  Text _message;
  ErrorPtr _inner;
  std::shared_ptr<Common> _common;
  std::shared_ptr<const Origin> _origin;
  mutable Text _what;
};

/// Lets a kept error be thrown again, and copied, as what it is.
template <class Self, class Base>
class ErrorOf : public Base {
 public:
  using Base::Base;
  HIDDEN [[noreturn]] void Throw() const override { throw static_cast<const Self&>(*this); }
  HIDDEN ErrorPtr Share() const override { return std::make_shared<Self>(static_cast<const Self&>(*this)); }
};

/// The error being handled, for use in a `catch (...)`. Foreign C++ errors arrive as `Exception`.
ErrorPtr CurrentError();

#define ENGINE_ERROR(Namespace, Name, Base) \
  class Name : public ErrorOf<Name, Base> { \
    REFLECT(name(#Namespace "." #Name))     \
   public:                                  \
    using ErrorOf<Name, Base>::ErrorOf;     \
  };

class ArgumentException : public ErrorOf<ArgumentException, Exception> {
  REFLECT(name("System.ArgumentException"))
 public:
  explicit ArgumentException(Text message = nullptr, Text parameter = nullptr, ErrorPtr inner = nullptr);
  PROPERTY Text ParamName() const { return _parameter; }
  PROPERTY Text Message() const override;  ///< The message, with the name of the parameter on a second line.

 private:
  Text _parameter;
};

class ArgumentNullException : public ErrorOf<ArgumentNullException, ArgumentException> {
  REFLECT(name("System.ArgumentNullException"))
 public:
  explicit ArgumentNullException(Text parameter = nullptr, Text message = nullptr, ErrorPtr inner = nullptr);
};

class ArgumentOutOfRangeException : public ErrorOf<ArgumentOutOfRangeException, ArgumentException> {
  REFLECT(name("System.ArgumentOutOfRangeException"))
 public:
  explicit ArgumentOutOfRangeException(Text parameter = nullptr, Text message = nullptr);
};

ENGINE_ERROR(System, InvalidOperationException, Exception)
ENGINE_ERROR(System, ObjectDisposedException, InvalidOperationException)
ENGINE_ERROR(System, NotSupportedException, Exception)
ENGINE_ERROR(System, NotImplementedException, Exception)
ENGINE_ERROR(System, NullReferenceException, Exception)
ENGINE_ERROR(System, InvalidCastException, Exception)
ENGINE_ERROR(System, IndexOutOfRangeException, Exception)
ENGINE_ERROR(System.Collections.Generic, KeyNotFoundException, Exception)
ENGINE_ERROR(System, FormatException, Exception)
ENGINE_ERROR(System, OverflowException, Exception)
ENGINE_ERROR(System, StackOverflowException, Exception)
ENGINE_ERROR(System, TimeoutException, Exception)
ENGINE_ERROR(System, MissingMemberException, Exception)
ENGINE_ERROR(System, AmbiguousMatchException, Exception)
ENGINE_ERROR(System, TargetInvocationException, Exception)

/// For headers, whose callers would otherwise all hold the code that makes the error.
[[noreturn, gnu::cold]] void ThrowIndexOutOfRange();

}  // namespace Engine
