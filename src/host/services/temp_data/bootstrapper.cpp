/*
 * Creates the default provider and hands it to TempData, which answers through it from then on.
 */
#include "host/services/temp_data/bootstrapper.h"

#include "host/services/temp_data/temp_data_provider.h"

namespace Pivra::Impl::TempData {

void Bootstrapper::Execute() { TempData::SetInstance(std::make_shared<Default::TempDataProvider>()); }

}  // namespace Pivra::Impl::TempData
