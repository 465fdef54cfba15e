/*
 * Installs the default file provider, through which FiDi's functions do their work.
 */
#include "host/services/fidi/bootstrapper.h"

#include "host/services/fidi/file_directory_provider.h"

namespace Pivra::Impl::FiDi {

void Bootstrapper::Execute() { FiDi::SetInstance(std::make_shared<Default::FileDirectoryProvider>()); }

}  // namespace Pivra::Impl::FiDi
