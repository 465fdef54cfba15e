/*
 * Composes the message for an enum argument with an invalid value, and passes it with the
 * parameter's name to the argument exception that it derives from.
 */
#pragma once

#include "engine/core/exception.h"

namespace Engine {

class InvalidEnumArgumentException : public ErrorOf<InvalidEnumArgumentException, ArgumentException> {
  REFLECT(name("System.ComponentModel.InvalidEnumArgumentException"))
 public:
  InvalidEnumArgumentException(const Text& parameter, int32_t value, const Text& enumeration)
      : ErrorOf(fmt::format(
                    "The value of argument '{}' ({}) is invalid for Enum type '{}'.", parameter, value, enumeration),
                parameter) {}
};

}  // namespace Engine
