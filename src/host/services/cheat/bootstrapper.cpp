/*
 * Installs a provider that ignores every cheat, so the facade's calls change nothing.
 */
#include "host/services/cheat/bootstrapper.h"

#include "host/services/cheat/empty_cheat_provider.h"

namespace Pivra::Impl::Cheat {

void Bootstrapper::Execute() { Cheat::SetInstance(std::make_shared<EmptyCheatProvider>()); }

}  // namespace Pivra::Impl::Cheat
