#include "host/hotcode/domains/halv_exception.h"

namespace Brannock {

using namespace Engine;

HalvException::HalvException(Text message, Hot::Domain& running, ErrorPtr inner)
    : ErrorOf(std::move(message), inner), _localInfo(running.LocalsText()) {
  const bool isOfHotCode = inner && inner->GetOrigin();
  _stackTrace = isOfHotCode ? inner->StackTrace() : running.StackText();
  if (isOfHotCode) _thisInfo = running.ThisText();
}

Text HalvException::ToText() const {
  std::string text = fmt::format("{}\n", Message());
  if (!_thisInfo.IsEmpty()) text += fmt::format("this:\n{}\n", _thisInfo);
  text += fmt::format("Local Variables:\n{}\n{}", _localInfo, _stackTrace);
  if (InnerException()) text += fmt::format("\n{}", InnerException()->ToText());
  return text;
}

}  // namespace Brannock
