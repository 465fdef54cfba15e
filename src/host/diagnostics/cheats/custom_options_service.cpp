/*
 * Holds one flat list of options for all groups and tells the panel after each batch.
 */
#include "host/diagnostics/cheats/custom_options_service.h"

#include <algorithm>

namespace Pivra::Impl::Cheat {

void CustomOptionsService::RegisterModule() {
  // The cast also fails for a service of another type, which is then replaced.
  if (std::dynamic_pointer_cast<CustomOptionsService>(Current())) return;
  Install(std::make_shared<CustomOptionsService>());
}

void CustomOptionsService::AddContainer(const OptionList& options) {
  _options.insert(_options.end(), options.begin(), options.end());
  OptionsUpdated();
}

void CustomOptionsService::RemoveContainer(const OptionList& options) {
  for (const auto& option : options) {
    // Removes one occurrence for each option given; those not in the list are passed over.
    if (const auto found = std::ranges::find(_options, option); found != _options.end()) _options.erase(found);
  }
  OptionsUpdated();
}

}  // namespace Pivra::Impl::Cheat
