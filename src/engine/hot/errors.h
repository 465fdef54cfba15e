#pragma once

#include "engine/core/exception.h"

/// What the interpreter says when it can't run something. Hot code catches these, too, under the same names.
namespace Engine::Hot {

ENGINE_ERROR(System, TypeLoadException, Exception)
ENGINE_ERROR(System, MissingMethodException, MissingMemberException)
ENGINE_ERROR(System, MissingFieldException, MissingMemberException)
ENGINE_ERROR(System, InvalidProgramException, Exception)
ENGINE_ERROR(System, OutOfMemoryException, Exception)

}  // namespace Engine::Hot
