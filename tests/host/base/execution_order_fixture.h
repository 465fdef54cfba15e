#pragma once

#include "engine/core/reflect.h"

/// Stages that know their place, and whom they replace.
namespace ExecutionOrderFixture {

class Stage {
  REFLECT()
 public:
  virtual ~Stage() = default;
};
class Early : public Stage {
  REFLECT(CorlaExecutionOrder(-3))
};
class Late : public Stage {
  REFLECT(CorlaExecutionRemoveOther("ExecutionOrderFixture.Early"), CorlaExecutionOrder(5),
          CorlaExecutionRemoveOther("ExecutionOrderFixture.Plain"))
};
class Plain : public Late {  // its base's marks aren't its own
  REFLECT()
};

}  // namespace ExecutionOrderFixture
