#pragma once

/// For those who can't wait for the present scene switch any longer.
namespace Pivra::OverdueSwitch {

double Seconds();  ///< How long the switch has taken so far; 0 without one.
void Drop();       ///< Forgets the switch, wherever it stands. Its own code may never end.

}  // namespace Pivra::OverdueSwitch
