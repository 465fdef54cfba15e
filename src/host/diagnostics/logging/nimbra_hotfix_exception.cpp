#include "host/diagnostics/logging/nimbra_hotfix_exception.h"

#include "engine/core/call_stack.h"
#include "engine/core/value.h"

namespace Lumora::Nimbra {

using namespace Engine;

NimbraHotfixException::NimbraHotfixException(ErrorPtr exception)
    : ErrorOf(nullptr, exception ? exception->InnerException() : nullptr), _originException(std::move(exception)) {
  if (!_originException) throw ArgumentNullException("exception");
  const Text hot = _originException->Data().Get(kStackKey).ToText();
  _stackTrace = fmt::format("{}{}{}\n{}", hot, hot.IsEmpty() || hot.View().ends_with('\n') ? "" : "\n",
                            CallStack::kEndOfHotCode, _originException->HostStackTrace());
}

Text NimbraHotfixException::Headline(const Exception& exception) {
  const Text fullName = exception.TypeName();
  const std::string_view name = fullName.View().substr(0, fullName.View().find_first_of("[<"));
  return fmt::format("{}: {}", name.substr(name.find_last_of(".+") + 1), exception.Message());
}

}  // namespace Lumora::Nimbra
