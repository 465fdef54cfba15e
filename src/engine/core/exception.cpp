#include "engine/core/exception.h"

#include <array>
#include <mutex>
#include <span>
#include <vector>

#include <dlfcn.h>
#include <execinfo.h>

#include "engine/core/demangled.h"
#include "engine/core/value.h"

namespace Engine {

/// What the copies of one error share.
struct Exception::Common {
  std::array<void*, 48> addresses;
  int count;
  Dictionary<Text, Value> data;
};

Exception::Exception(Text message, ErrorPtr inner)
    : _message(std::move(message)), _inner(std::move(inner)), _common(std::make_shared<Common>()) {
  _common->count = backtrace(_common->addresses.data(), static_cast<int>(_common->addresses.size()));
}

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

}  // namespace

Text Exception::Message() const {
  if (_message != nullptr) return _message;
  Text type = TypeName();
  for (auto [name, message] : kDefaultMessages) {
    if (type == name) return message;
  }
  return fmt::format("Exception of type '{}' was thrown.", type);
}

Text Exception::StackTrace() const {
  if (_origin) return _origin->stackTrace;
  std::vector<std::string> lines;
  for (void* address : std::span(_common->addresses.data(), _common->count)) {
    Dl_info place;
    if (!dladdr(address, &place)) continue;
    if (!place.dli_sname) {
      // Not exported; tools like addr2line know it.
      std::string_view file = place.dli_fname;
      auto offset = static_cast<char*>(address) - static_cast<char*>(place.dli_fbase);
      lines.push_back(fmt::format("  at {}+{:#x}", file.substr(file.rfind('/') + 1), offset));
      continue;
    }
    lines.push_back("  at " + Demangled(place.dli_sname));
    // The errors' own constructors say nothing of the place.
    if (lines.back().find("Exception::") != std::string::npos && lines.size() < 8) lines.clear();
  }
  return fmt::to_string(fmt::join(lines, "\n"));
}

Dictionary<Text, Value>& Exception::Data() const { return _common->data; }

ErrorPtr Exception::With(Origin origin) const {
  auto copy = std::const_pointer_cast<Exception>(Share());
  copy->_message = origin.message;
  copy->_inner = origin.inner;
  copy->_what = nullptr;
  copy->_origin = std::make_shared<Origin>(std::move(origin));
  return copy;
}

Text Exception::TypeName() const { return _origin ? _origin->typeName : Text(Types::Of(*this).FullName()); }

Text Exception::ToText() const {
  std::string text = fmt::format("{}: {}", TypeName(), Message());
  if (_inner) text += fmt::format(" ---> {}\n  --- End of inner exception stack trace ---", _inner->ToText());
  if (Text stack = StackTrace(); !stack.IsEmpty()) text.append("\n").append(stack.View());
  return text;
}

const char* Exception::what() const noexcept {
  static std::mutex mutex;
  std::lock_guard lock(mutex);
  if (_what == nullptr) _what = fmt::format("{}: {}", TypeName(), Message());
  return _what.CString();
}

ErrorPtr CurrentError() {
  try {
    throw;
  } catch (const Exception& error) {
    return error.Share();
  } catch (const std::exception& error) {
    return std::make_shared<Exception>(error.what());
  } catch (...) {
    return std::make_shared<Exception>("An error of unknown type.");
  }
}

ArgumentException::ArgumentException(Text message, Text parameter, ErrorPtr inner)
    : ErrorOf(std::move(message), std::move(inner)), _parameter(std::move(parameter)) {}

Text ArgumentException::Message() const {
  Text message = Exception::Message();
  if (_parameter.IsEmpty() || GetOrigin()) return message;
  return fmt::format("{}\nParameter name: {}", message, _parameter);
}

ArgumentNullException::ArgumentNullException(Text parameter, Text message, ErrorPtr inner)
    : ErrorOf(std::move(message), std::move(parameter), std::move(inner)) {}

ArgumentOutOfRangeException::ArgumentOutOfRangeException(Text parameter, Text message)
    : ErrorOf(std::move(message), std::move(parameter)) {}

}  // namespace Engine
