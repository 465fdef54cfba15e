#pragma once

#include "engine/hot/domain.h"

namespace Brannock {

/// A failure of hot code, with what its methods had in their hands.
class HalvException : public Engine::ErrorOf<HalvException, Engine::Exception> {
  REFLECT()
 public:
  /// From inside a call that hot code has made. An `inner` error of hot code itself brings its own stack.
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
