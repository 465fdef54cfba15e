#pragma once

#include "engine/core/value.h"

namespace Pivra {

/// Tells about the app, the device and the place where the app was distributed.
///
///     if (auto info = Sys::Info(); info && info->Language() == "zh") ...
///     if (auto perf = Sys::Perf(); perf && perf->Overall() == Sys::PerfLevel::Poor) ...
///
/// While the module is missing, each of these gives none.
class Sys {
  REFLECT()
 public:
  enum class NetworkInfoValue { Disconnected, Cellular, Local };
  enum class PerfLevel { Poor, Average, Good };

  class IInfo;
  class IChannelInfo;
  class IDiskInfo;
  class IPerf;
  class IMisc;
  class IEscapeHandler;

  static void SetInstance(std::shared_ptr<IPerf> perf);
  static void SetInstance(std::shared_ptr<IInfo> info);
  static void SetInstance(std::shared_ptr<IMisc> misc);

  PROPERTY static std::shared_ptr<IInfo> Info();
  PROPERTY static std::shared_ptr<IPerf> Perf();
  PROPERTY static std::shared_ptr<IMisc> Misc();
};

class Sys::IInfo {
  REFLECT()
 public:
  virtual ~IInfo() = default;
  PROPERTY virtual Engine::Text Language() const = 0;      ///< The app's language: "zh", "en", ...
  PROPERTY virtual Engine::Text LastLanguage() const = 0;  ///< The app's language in the previous run.
  PROPERTY virtual Engine::Text Channel() const = 0;       ///< Where the app was distributed.
  PROPERTY virtual Engine::Text CodeName() const = 0;      ///< The code name from the configuration, or an empty text.
  PROPERTY virtual std::shared_ptr<IChannelInfo> ChannelInfo() const = 0;
  PROPERTY virtual bool IsDebugBuild() const = 0;
  PROPERTY virtual Engine::Text BundleId() const = 0;
  PROPERTY virtual bool IsAndroidPlatform() const = 0;
  PROPERTY virtual bool IsIOSPlatform() const = 0;
  PROPERTY virtual bool IsEditor() const = 0;
  PROPERTY virtual bool HasFreeDiskSpace() const = 0;
  PROPERTY virtual int32_t FreeDiskSpace() const = 0;   ///< The free space on the disk in megabytes of 10^6 bytes.
  PROPERTY virtual int32_t TotalDiskSpace() const = 0;  ///< The size of the disk in megabytes of 10^6 bytes.
  PROPERTY virtual bool IsPortrait() const = 0;         ///< Whether the device is held upright, even if upside down.
  PROPERTY virtual bool Support64Bit() const = 0;
  PROPERTY virtual bool IsPureEdition() const = 0;
  PROPERTY virtual bool IsReleaseDebug() const = 0;
  PROPERTY virtual NetworkInfoValue NetworkInfo() const = 0;
  /// Adds a line to the debug panel's system page. Without a category, the line is put under "Other".
  virtual void AddDebugInfo(const Engine::Text& name, const Engine::Text& data,
                            const Engine::Text& category = nullptr) = 0;
  /// Adds a line whose text is asked for whenever the page shows it.
  virtual void AddDebugInfo(const Engine::Text& name, const Engine::Delegate<Engine::Text()>& dataGetter,
                            const Engine::Text& category = nullptr) = 0;
  virtual void RemoveDebugInfo(const Engine::Text& category) = 0;
  virtual void RemoveDebugInfo(const Engine::Text& category, const Engine::Text& name) = 0;
};

class Sys::IChannelInfo {
  REFLECT()
 public:
  virtual ~IChannelInfo() = default;
  PROPERTY virtual bool IsMainlandChannel() const = 0;
  PROPERTY virtual bool IsMainlandChannelOversea() const = 0;
  PROPERTY virtual bool IsForeignChannel() const = 0;
  PROPERTY virtual bool IsPureMainlandChannel() const = 0;
};

class Sys::IDiskInfo {
  REFLECT()
 public:
  virtual ~IDiskInfo() = default;
  PROPERTY virtual bool HasFreeSpace() const = 0;
  PROPERTY virtual int32_t FreeSpace() const = 0;
};

class Sys::IPerf {
  REFLECT()
 public:
  virtual ~IPerf() = default;
  PROPERTY virtual PerfLevel Computing() const = 0;
  PROPERTY virtual PerfLevel Graphics() const = 0;
  PROPERTY virtual PerfLevel IO() const = 0;
  PROPERTY virtual PerfLevel Memory() const = 0;
  PROPERTY virtual PerfLevel Overall() const = 0;  ///< The level that the app goes by.
  virtual void Evaluate() = 0;                     ///< Determines the levels.
};

class Sys::IMisc {
  REFLECT()
 public:
  virtual ~IMisc() = default;
  PROPERTY virtual std::shared_ptr<IEscapeHandler> EscapeHandler() const = 0;
};

class Sys::IEscapeHandler {
  REFLECT()
 public:
  virtual ~IEscapeHandler() = default;
  virtual void AddInterruptFunc(const Engine::Delegate<bool()>& fn) = 0;
  virtual void RemoveInterruptFunc(const Engine::Delegate<bool()>& fn) = 0;
  virtual void OnEscape() = 0;
};

}  // namespace Pivra
