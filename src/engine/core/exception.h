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
using ErrorPtr = std::shared_ptr<const Exception>;

class Exception : public std::exception {
  REFLECT(name("System.Exception"))
 public:
  explicit Exception(Text message = nullptr, ErrorPtr inner = nullptr);
  ~Exception() override;

  PROPERTY virtual Text Message() const;
  PROPERTY ErrorPtr InnerException() const { return _inner; }
  /// Where it was made, one frame a line; made readable only when asked for.
  PROPERTY virtual Text StackTrace() const;

  Text TypeName() const;        ///< Full name of the actual class.
  virtual Text ToText() const;  ///< Type, message, inner errors and stack.
  const char* what() const noexcept override;

  HIDDEN [[noreturn]] virtual void Throw() const { throw *this; }
  HIDDEN virtual ErrorPtr Share() const { return std::make_shared<Exception>(*this); }

 private:
  struct Frames;
  Text _message;
  ErrorPtr _inner;
  std::shared_ptr<const Frames> _frames;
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
  PROPERTY Text Message() const override;  ///< Names the parameter on a second line.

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
ENGINE_ERROR(System, FormatException, Exception)
ENGINE_ERROR(System, OverflowException, Exception)
ENGINE_ERROR(System, StackOverflowException, Exception)
ENGINE_ERROR(System, TimeoutException, Exception)
ENGINE_ERROR(System, MissingMemberException, Exception)
ENGINE_ERROR(System, AmbiguousMatchException, Exception)
ENGINE_ERROR(System, TargetInvocationException, Exception)

}  // namespace Engine
