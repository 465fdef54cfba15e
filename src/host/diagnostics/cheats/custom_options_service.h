#pragma once

#include "host/diagnostics/panel/option.h"

namespace Pivra::Impl::Cheat {

/// Lets the debug panel show the cheats of all groups.
class CustomOptionsService : public Lumora::Nimbra::Debugging::IOptionsService {
 public:
  using OptionList = Lumora::Nimbra::Debugging::Options;

  /// Installs one as the panel's service, unless there is one already: the panel keeps the options that it has.
  static void RegisterModule();

  const OptionList& Options() const override { return _options; }
  void AddContainer(const OptionList& options) override;
  void RemoveContainer(const OptionList& options) override;

 private:
  OptionList _options;
};

}  // namespace Pivra::Impl::Cheat
