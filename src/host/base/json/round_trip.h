#pragma once

#include "engine/core/type_info.h"

/// What comes back from JSON, as far as the declaration of a type tells.
namespace Lumora::Corla::RoundTrip {

/// Whether the text of a dictionary's key can be read as this type.
bool CanBeKey(const Engine::TypeInfo& type);

/// Whether the members of an enumeration can be written as numbers, which must have 32 bits.
bool CanBeWritten(const Engine::TypeInfo& enumeration);

/// Whether some values of the type can't be written, or can't be read back: they may contain themselves, hold objects of
/// any class, have other keys, have two members with one name or one whose getter throws, or be members of an enumeration
/// without 32 bits. Of the values of all other types everything can be kept.
bool IsDoubtful(const Engine::TypeInfo& type);

}  // namespace Lumora::Corla::RoundTrip
