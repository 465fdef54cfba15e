#pragma once

#include "host/product/sys/basic_channel_info.h"
#include "host/services/sys/debug_info_page.h"

namespace Pivra::Impl::Sys::Info {

/// The app and the device. The language and the channel are settled when it is made, for the whole run.
///
/// The language is the shell's when the app has it (`supported_languages` in the configuration, separated by commas),
/// else English when the app has that, else Chinese.
class BasicInfo : public ::Pivra::Sys::IInfo {
  REFLECT()
 public:
  BasicInfo();

  Engine::Text Language() const override { return _lang; }
  Engine::Text LastLanguage() const override { return _lastLang; }
  Engine::Text Channel() const override { return _ch; }
  Engine::Text CodeName() const override;
  std::shared_ptr<::Pivra::Sys::IChannelInfo> ChannelInfo() const override { return _chInfo; }
  bool IsDebugBuild() const override;
  Engine::Text BundleId() const override;
  bool IsAndroidPlatform() const override { return true; }
  bool IsIOSPlatform() const override { return false; }
  bool IsEditor() const override;  ///< True without a native shell, as in tools.
  bool HasFreeDiskSpace() const override { return FreeDiskSpace() > 0; }
  /// The free space less 100 megabytes, or 10000 when the shell doesn't know it.
  int32_t FreeDiskSpace() const override;
  int32_t TotalDiskSpace() const override;
  bool IsPortrait() const override;
  bool Support64Bit() const override { return sizeof(void*) == 8; }
  bool IsPureEdition() const override { return false; }
  bool IsReleaseDebug() const override;
  ::Pivra::Sys::NetworkInfoValue NetworkInfo() const override;
  void AddDebugInfo(const Engine::Text& name, const Engine::Text& data, const Engine::Text& category) override;
  void AddDebugInfo(const Engine::Text& name, const Engine::Delegate<Engine::Text()>& dataGetter,
                    const Engine::Text& category) override;
  void RemoveDebugInfo(const Engine::Text& category) override;
  void RemoveDebugInfo(const Engine::Text& category, const Engine::Text& name) override;

 private:
  HIDDEN IDebugInfoPage* DebugPage();  // null, and told, until the panel is there

  Engine::Text _ch;
  std::shared_ptr<BasicChannelInfo> _chInfo;
  Engine::Text _lang;
  Engine::Text _lastLang;
  HIDDEN std::shared_ptr<IDebugInfoPage> _systemDebugInfo;
  mutable int32_t _releaseDebug = 0;  // 1: yes, -1: no, 0: the shell hasn't said yet
};

}  // namespace Pivra::Impl::Sys::Info
