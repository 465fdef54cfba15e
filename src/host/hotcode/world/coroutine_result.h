#pragma once

#include "host/hotcode/world/coro.h"

/// Turns what routines yield into waits.
namespace Brannock {

class IYielder {
  REFLECT()
 public:
  virtual ~IYielder() = default;
  virtual void Process(float t) = 0;  ///< So many seconds of the routine's clock have passed.
  PROPERTY virtual bool KeepWaiting() = 0;
};
using IYielderPtr = std::shared_ptr<IYielder>;

class ICoroutineResultConverter {
  REFLECT()
 public:
  virtual ~ICoroutineResultConverter() = default;
  virtual IYielderPtr Convert(const Engine::Value& value) = 0;  ///< None for values that aren't its own.
};

class CoroutineResultConverter {
  REFLECT()
 public:
  /// Asked in this order. What none of them takes waits for the next step.
  using Converters = std::vector<std::shared_ptr<ICoroutineResultConverter>>;
  static const std::shared_ptr<Converters> converters;

  static IYielderPtr ConvertResult(const Engine::Value& value);
};

/// The engine's own waits for a condition. It isn't in the list: by default they last one step.
class CustomYieldInstructionConverter : public ICoroutineResultConverter {
  REFLECT()
 public:
  IYielderPtr Convert(const Engine::Value& value) override;
};

}  // namespace Brannock
