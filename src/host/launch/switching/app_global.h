#pragma once

#include "host/base/container/pellix.h"
#include "host/services/res/res.h"
#include "host/services/save/save.h"

namespace App::Main {

/// What the host has for the whole run.
class AppGlobal {
  REFLECT()
 public:
  static constexpr const char* VERSION = "9";
  static constexpr const char* REVISION = "20240109165803";

  class IOCShell {
    REFLECT()
   public:
    PROPERTY const std::shared_ptr<Lumora::Corla::Pellix>& IOC() const { return _ioc; }

   private:
    std::shared_ptr<Lumora::Corla::Pellix> _ioc = std::make_shared<Lumora::Corla::Pellix>();
  };
  using IOCShellPtr = std::shared_ptr<IOCShell>;

  // Steps of the start, for the first call each: one as soon as the services are there, one at the end.
  static void Initialize();
  static void Startup();

  PROPERTY static const Pivra::Res::IResourceManagerPtr& Res() { return _res; }  ///< Loads the scenes of sub-apps.
  static void SetRes(Pivra::Res::IResourceManagerPtr value) { _res = std::move(value); }
  PROPERTY static const Pivra::Save::IRegionPtr& DataSave() { return _dataSave; }  ///< The host's own settings.
  static void SetDataSave(Pivra::Save::IRegionPtr value) { _dataSave = std::move(value); }

  /// Whether the current sub-app is the one that the app begins with.
  PROPERTY static bool IsRootSubApp();
  static void Configure(const Engine::Action<IOCShellPtr>& configureAction);
  static void AddCheats();  ///< Puts a button on the debug panel that leads to the levels of all loggers.
  /// Makes room for the debug panel when that opens.
  static void OnDebugPanelVisibilityChange(const Engine::Value& panel, bool visible);

 private:
  HIDDEN static void StartAds();
  HIDDEN static void NoteVersion();

  inline static bool _initialized = false;
  inline static bool _started = false;
  inline static const IOCShellPtr _iocShell = std::make_shared<IOCShell>();
  inline static Pivra::Res::IResourceManagerPtr _res;
  inline static Pivra::Save::IRegionPtr _dataSave;
};

}  // namespace App::Main
