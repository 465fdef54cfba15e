#pragma once

#include "engine/tasks/task.h"

namespace App::Main {

/// The registry of content catalogs, as sub-app managers use it. Whoever keeps that registry installs this.
class IContentCatalogs {
 public:
  using Text = Engine::Text;
  static void Install(std::shared_ptr<IContentCatalogs> catalogs);
  static std::shared_ptr<IContentCatalogs> Require();  ///< `InvalidOperationException` when there is none.

  virtual ~IContentCatalogs() = default;
  /// False when the file holds no catalog. `root` is the folder that its places are relative to.
  virtual Engine::Task<bool> Load(Text path, Text subAppId, Text root) = 0;
  virtual Engine::Task<bool> LoadSub(Text path, Text subAppId, Text identifier, Text root) = 0;
  virtual bool Remove(const Text& subAppId) = 0;  ///< False when it wasn't loaded.
  virtual bool RemoveSub(const Text& subAppId, const Text& identifier) = 0;
};

}  // namespace App::Main
