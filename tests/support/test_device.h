/*
 * Stands in for the device's information and its performance rating with plain fields that a test
 * can change at any moment. One object serves both interfaces of `Sys`, and the getters read the
 * fields anew at each call, so a change shows at once. Debug information is kept as lines of text,
 * which are removed again by how they begin.
 */
#pragma once

#include "host/services/sys/sys.h"
#include "support/modules.h"

/// Answers for `Sys` as a test sets it, until the next one is installed.
///
///     auto device = TestDevice::Install();
///     device->network = Sys::NetworkInfoValue::Disconnected;
struct TestDevice : Pivra::Sys::IInfo, Pivra::Sys::IPerf {
  using Text = Engine::Text;
  using PerfLevel = Pivra::Sys::PerfLevel;

  static std::shared_ptr<TestDevice> Install() {
    auto device = std::make_shared<TestDevice>();
    // The lambda shares ownership, so the device lives on in the registered module even if the
    // test drops its pointer.
    auto install = [device] {
      // The cast picks the overload: the same object is installed once for each interface.
      Pivra::Sys::SetInstance(std::shared_ptr<IInfo>(device));
      Pivra::Sys::SetInstance(std::shared_ptr<IPerf>(device));
    };
    RegisterModule("Sys", install);
    // Installs at once, too, since the module's first use may already lie behind an earlier test.
    install();
    return device;
  }

  Pivra::Sys::NetworkInfoValue network = Pivra::Sys::NetworkInfoValue::Local;
  PerfLevel performance = PerfLevel::Average;
  bool isDebugBuild = false;
  bool isReleaseDebug = false;
  bool isAndroid = true;
  bool isIos = false;
  std::shared_ptr<Pivra::Sys::IChannelInfo> channel;
  Text language = "zh";
  Text lastLanguage = "zh";
  Engine::Delegate<bool()> hasFreeDiskSpace = [] { return true; };
  std::vector<std::string> debugInfo;  ///< "category/name: data"

  Text Language() const override { return language; }
  Text LastLanguage() const override { return lastLanguage; }
  Text Channel() const override { return ""; }
  Text CodeName() const override { return ""; }
  std::shared_ptr<Pivra::Sys::IChannelInfo> ChannelInfo() const override { return channel; }
  bool IsDebugBuild() const override { return isDebugBuild; }
  Text BundleId() const override { return "test.nimbra"; }
  bool IsAndroidPlatform() const override { return isAndroid; }
  bool IsIOSPlatform() const override { return isIos; }
  bool IsEditor() const override { return false; }
  bool HasFreeDiskSpace() const override { return hasFreeDiskSpace(); }
  // Follows `hasFreeDiskSpace`, so the two can't disagree: 16000 while it gives true, otherwise 0.
  int32_t FreeDiskSpace() const override { return HasFreeDiskSpace() ? TotalDiskSpace() : 0; }
  int32_t TotalDiskSpace() const override { return 16000; }
  bool IsPortrait() const override { return false; }
  bool Support64Bit() const override { return true; }
  bool IsPureEdition() const override { return false; }
  bool IsReleaseDebug() const override { return isReleaseDebug; }
  Pivra::Sys::NetworkInfoValue NetworkInfo() const override { return network; }
  void AddDebugInfo(const Text& name, const Text& data, const Text& category) override {
    debugInfo.push_back(fmt::format("{}/{}: {}", category, name, data));
  }
  void AddDebugInfo(const Text& name, const Engine::Delegate<Text()>& dataGetter, const Text& category) override {
    // The getter is asked once, here; the line keeps that text even if the data changes later.
    AddDebugInfo(name, dataGetter(), category);
  }
  // The slash ends the category, so removing "net" leaves the lines of "network" alone.
  void RemoveDebugInfo(const Text& category) override { RemoveDebugInfoFrom(category + "/"); }
  void RemoveDebugInfo(const Text& category, const Text& name) override {
    // The colon and space end the name in the same way: "net/a: " doesn't match "net/ab: 1".
    RemoveDebugInfoFrom(fmt::format("{}/{}: ", category, name));
  }

  PerfLevel Computing() const override { return performance; }
  PerfLevel Graphics() const override { return performance; }
  PerfLevel IO() const override { return performance; }
  PerfLevel Memory() const override { return performance; }
  PerfLevel Overall() const override { return performance; }
  void Evaluate() override {}

 private:
  void RemoveDebugInfoFrom(const std::string& start) {
    std::erase_if(debugInfo, [&](const std::string& line) { return line.starts_with(start); });
  }
};
