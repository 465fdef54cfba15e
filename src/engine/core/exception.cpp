/*
 * Builds errors and turns them into text. Making one captures the call stack in a record that its
 * copies share, so an error that is kept and thrown again still tells where it was made. Type
 * name, message and stack come from the error itself or, once `With` has attached an origin, from
 * what hot code told. `ToText` and `what` put these together, and `CurrentError` turns whatever is
 * being handled into a shared `Exception`.
 */
#include "engine/core/exception.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "engine/core/call_stack.h"
#include "engine/core/value.h"

namespace Engine {

/// What the copies of one error share.
struct Exception::Common {
  CallStack stack;
  Dictionary<Text, Value> data;
};

Exception::Exception(Text message, ErrorPtr inner)
    : _message(std::move(message)),
      _inner(std::move(inner)),
      _common(std::make_shared<Common>(Common{CallStack(__builtin_return_address(0))})) {}

Exception::~Exception() = default;

namespace {

constexpr std::pair<std::string_view, std::string_view> kDefaultMessages[] = {
    {"System.ArgumentException", "Value does not fall within the expected range."},
    {"System.ArgumentNullException", "Value cannot be null."},
    {"System.ArgumentOutOfRangeException", "Specified argument was out of the range of valid values."},
    {"System.FormatException", "One of the identified items was in an invalid format."},
    {"System.IndexOutOfRangeException", "Index was outside the bounds of the array."},
    {"System.InvalidCastException", "Specified cast is not valid."},
    {"System.InvalidOperationException", "Operation is not valid due to the current state of the object."},
    {"System.NotImplementedException", "The method or operation is not implemented."},
    {"System.NotSupportedException", "Specified method is not supported."},
    {"System.NullReferenceException", "Object reference not set to an instance of an object."},
    {"System.ObjectDisposedException", "Cannot access a disposed object."},
    {"System.OverflowException", "Arithmetic operation resulted in an overflow."},
    {"System.TimeoutException", "The operation has timed out."},
};

/// The errors' own constructors say nothing of the place.
bool IsOfAnError(std::string_view frame) {
  const std::string_view owner = frame.substr(0, frame.find(':'));
  return owner.ends_with("Exception") || owner == "Engine.ErrorOf";
}

template <class Frame>
Text TraceOf(std::vector<Frame> frames) {
  // Only the leading run of constructors goes; a frame of an error class further down stays.
  frames.erase(frames.begin(), std::ranges::find_if_not(frames, IsOfAnError));
  std::erase(frames, CallStack::kEndOfHotCode);
  return frames.empty() ? "" : fmt::format("  at {}", fmt::join(frames, "\n  at "));
}

}  // namespace

Text Exception::Message() const {
  if (_message != nullptr) return _message;
  // This is the origin's type where there is one, so a hot error gets the default of its own type.
  // A type outside the table, such as `KeyNotFoundException`, gets the general sentence below.
  Text type = TypeName();
  for (auto [name, message] : kDefaultMessages) {
    if (type == name) return message;
  }
  return fmt::format("Exception of type '{}' was thrown.", type);
}

Text Exception::StackTrace() const { return _origin ? _origin->stackTrace : TraceOf(_common->stack.MixedFrames()); }
Text Exception::HostStackTrace() const { return TraceOf(_common->stack.HostFrames()); }

Dictionary<Text, Value>& Exception::Data() const { return _common->data; }

ErrorPtr Exception::With(Origin origin) const {
  // `Share` has just copied the actual class and nobody else holds the copy yet, so it may still
  // be changed. `origin` is moved from last, after its message and inner error are read.
  auto copy = std::const_pointer_cast<Exception>(Share());
  copy->_message = origin.message;
  copy->_inner = origin.inner;
  // The copied text may be that of the old message, so `what` has to make it anew.
  copy->_what = nullptr;
  copy->_origin = std::make_shared<Origin>(std::move(origin));
  return copy;
}

Text Exception::TypeName() const { return _origin ? _origin->typeName : Text(Types::Of(*this).FullName()); }

Text Exception::ToText() const {
  constexpr size_t kMostInner = 16;  // a call that fails in each of a thousand levels has as many
  std::vector<const Exception*> errors;
  // Takes the error itself and up to 16 inner ones; a longer chain ends in "---> ...".
  for (const Exception* error = this; error && errors.size() <= kMostInner; error = error->_inner.get())
    errors.push_back(error);
  std::string text;
  for (const Exception* error : errors)
    text += fmt::format("{}{}: {}", error == this ? "" : " ---> ", error->TypeName(), error->Message());
  if (errors.back()->_inner) text += " ---> ...";
  // Stacks go from the innermost error outwards. For A with the inner error B: B's stack, the end
  // line, then A's stack.
  for (size_t i = errors.size(); i-- > 0;) {
    if (errors[i]->_inner) text += "\n  --- End of inner exception stack trace ---";
    if (Text stack = errors[i]->StackTrace(); !stack.IsEmpty()) text.append("\n").append(stack.View());
  }
  return text;
}

const char* Exception::what() const noexcept {
  // One lock serves all errors and isn't recursive, so an override of `Message` must not call
  // `what`. The text is kept in the error, which keeps the returned pointer valid.
  static std::mutex mutex;
  std::lock_guard lock(mutex);
  if (_what == nullptr) _what = fmt::format("{}: {}", TypeName(), Message());
  return _what.CString();
}

ErrorPtr CurrentError() {
  try {
    // Without an error being handled, this ends the program. `Exception` has to be caught before
    // its base `std::exception`, or its class, stack and data would be lost.
    throw;
  } catch (const Exception& error) {
    return error.Share();
  } catch (const std::exception& error) {
    return std::make_shared<Exception>(error.what());
  } catch (...) {
    return std::make_shared<Exception>("An error of unknown type.");
  }
}

void ThrowEmptyPointer() { throw NullReferenceException(); }
void ThrowIndexOutOfRange() { throw IndexOutOfRangeException(); }

ArgumentException::ArgumentException(Text message, Text parameter, ErrorPtr inner)
    : ErrorOf(std::move(message), std::move(inner)), _parameter(std::move(parameter)) {}

Text ArgumentException::Message() const {
  Text message = Exception::Message();
  // The message of an origin is shown as it came, without a second line.
  if (_parameter.IsEmpty() || GetOrigin()) return message;
  return fmt::format("{}\nParameter name: {}", message, _parameter);
}

// The parameter comes first here, unlike in the base: `ArgumentNullException("key")` names the
// parameter, while `ArgumentException("key")` sets the message.
ArgumentNullException::ArgumentNullException(Text parameter, Text message, ErrorPtr inner)
    : ErrorOf(std::move(message), std::move(parameter), std::move(inner)) {}

ArgumentOutOfRangeException::ArgumentOutOfRangeException(Text parameter, Text message)
    : ErrorOf(std::move(message), std::move(parameter)) {}

}  // namespace Engine
