#pragma once

#include "engine/hot/border/guests/catalogue.h"

namespace Engine::Hot {

/// Sets the entry's kind, which others need to know before the class has its members.
void Outline(Runtime& runtime, Description& description);

/// Bases and members, as the guest declares them; of a class of the library only the public data, `ToString` and the
/// constructor without parameters. Left out are generic methods, and members of a type that can't be loaded or can't
/// cross. Bases, type arguments and the types of public data get described in turn, all others just mentioned: they lead
/// to most of an assembly. That binds them to this domain, so an entry that has its members from an earlier one needs
/// this, too.
void AddMembers(Runtime& runtime, Description& description);

}  // namespace Engine::Hot
