#pragma once

#include "engine/core/value.h"

namespace Pivra {

/// The page of the debug panel that tells about the app and the device. The panel installs it when it comes up; the app
/// adds to it through `Sys::Info`.
class IDebugInfoPage {
 public:
  static void Install(std::shared_ptr<IDebugInfoPage> page);  ///< Installs a page. None removes the present one.
  static std::shared_ptr<IDebugInfoPage> Current();           ///< None until one was installed.

  virtual ~IDebugInfoPage() = default;
  /// Adds a line to the page. `text` is called whenever the page shows the line.
  virtual void Add(const Engine::Text& name, const Engine::Delegate<Engine::Text()>& text,
                   const Engine::Text& category) = 0;
  virtual void Remove(const Engine::Text& category) = 0;
  virtual void Remove(const Engine::Text& category, const Engine::Text& name) = 0;
};

}  // namespace Pivra
