#pragma once

#include "engine/hot/domain.h"

namespace Brannock {

/// A failure of hot code, with the values of the variables in the method that was running.
class HalvException : public Engine::ErrorOf<HalvException, Engine::Exception> {
  REFLECT()
 public:
  /// Must be made inside a call from hot code to the host. When `inner` comes from hot code, its stack trace is kept.
  HIDDEN HalvException(Engine::Text message, Engine::Hot::Domain& running, Engine::ErrorPtr inner = nullptr);

  Engine::Text StackTrace() const override { return _stackTrace; }
  PROPERTY const Engine::Text& ThisInfo() const { return _thisInfo; }
  PROPERTY const Engine::Text& LocalInfo() const { return _localInfo; }
  Engine::Text ToText() const override;

 private:
  Engine::Text _stackTrace;
  Engine::Text _thisInfo = "";
  Engine::Text _localInfo;
};

}  // namespace Brannock
