#pragma once

#include "engine/core/exception.h"

namespace Lumora::Nimbra {

/// An error of hot code as the log tells it: the hot stack, a line that marks its end, and the host's stack.
class NimbraHotfixException : public Engine::ErrorOf<NimbraHotfixException, Engine::Exception> {
  REFLECT()
 public:
  /// Where an error that comes out of hot code has its stack, among its `Data`.
  static constexpr const char* kStackKey = "StackTrace";

  explicit NimbraHotfixException(Engine::ErrorPtr exception);

  PROPERTY Engine::ErrorPtr OriginException() const { return _originException; }
  Engine::Text Message() const override { return Headline(*_originException); }
  Engine::Text StackTrace() const override { return _stackTrace; }

  /// "IOException: Disk full"
  HIDDEN static Engine::Text Headline(const Engine::Exception& exception);

 private:
  Engine::ErrorPtr _originException;
  Engine::Text _stackTrace;
};

}  // namespace Lumora::Nimbra
