#pragma once

#include "engine/native/native.h"

namespace Lumora::Nimbra::Product {

/// Calls into the native shell: by the method's name, or through a wrapper for each feature. Each returns when the
/// shell has answered, and what goes wrong there is a `NativeException` here. Use it on the main thread only.
///
///     LegacyFunctions::ShowToast("Saved");
///     bool exists = LegacyFunctions::CallStatic<bool>("existsApk", {appkey});
///
/// Without a shell, as in tools, nothing is called, and every result is empty unless said otherwise.
class LegacyFunctions {
  REFLECT()
 public:
  static void CallStatic(const Engine::Text& method, const Engine::Array<Engine::Value>& args = {});
  static Engine::Value CallStatic(const Engine::TypeInfo& type, const Engine::Text& method,
                                  const Engine::Array<Engine::Value>& args);
  template <class T>
  static T CallStatic(const Engine::Text& method, const Engine::Array<Engine::Value>& args = {}) {
    const Engine::Value result = CallOrNone(method, args);
    return Engine::Native::HasShell() ? result.As<T>() : T();
  }

  static void OpenSettings();  ///< Opens the device's settings. Throws without a shell.
  static Engine::Text OpenProtocol(const Engine::Text& url);
  static void ShowToast(const Engine::Text& str);

  static void SetKeyChain(const Engine::Text& key, const Engine::Text& value);
  /// The value of a key in the device's key chain, or an empty text.
  static Engine::Text GetKeyChain(const Engine::Text& key);
  /// Deletes a key from the device's key chain. Always returns true.
  static bool DeleteKeyChain(const Engine::Text& key);

  /// Whether a kind of ad is switched on: "0" for off, otherwise "1", even when the shell fails. For the key
  /// "welcome_re_state" it is the shell's own text, or "2".
  static Engine::Text GetStringForKey(const Engine::Text& key);

  static void DLApk(const Engine::Text& url, const Engine::Text& key, const Engine::Text& adType, bool rightNow);
  static Engine::Text GetApkDlProgress(const Engine::Text& url, const Engine::Text& key);
  static bool ExistsApk(const Engine::Text& appkey);
  static bool CheckDownloadMarket();
  static bool IsUpdate();
  static void LaunchLumoraUpdate();

  static void ShowAdView(int32_t layout);
  static void HideAdView();
  static void ShowOlderAgeNative();
  static bool ShowInsertScreenNative();  ///< Shows a full-screen ad. Always returns true.
  static Engine::Text GetAdvertisementData(int32_t type);
  static void RequestAdList(int32_t adPlace);
  static void RequestParentCenterAd();
  static void HandleLocalData(int32_t adPlace);
  static Engine::Text GetDefaultData(int32_t type);

  static void AddLumoraWebView();
  static void PlayVideoMovie(const Engine::Text& path);
  static void PlayBoxVideo(const Engine::Text& videoName);
  static bool IsOpenLocalBox();
  static void OpenLocalBox();
  static Engine::Text GetBoxChannelData();

  static void ShowClosingAdvertisement();  ///< Shows the ad that asks whether to leave the app.
  static void ShowVerify(int32_t type, const Engine::Text& place);
  static void ShowRest();
  static void ShowParentCenter();
  static Engine::Text ShowUpdateBabyInfoDialog();
  static void WriteShowTime(const Engine::Text& key, const Engine::Text& updateTime, const Engine::Text& showNum);
  static Engine::Text GetShowTime(const Engine::Text& key);
  static void HuaWeiSignIn();
  static void HuaWeiSignOut();
  static void JoinQQGroup();
  static void GiveMePraise(const Engine::Text& key);

  static Engine::Text GetDeviceModel();  ///< The device's model, which is never absent.
  static Engine::Text GetAndroidID();
  static float GetScreenSizeOfDevice();
  /// The free space in megabytes of 2^20 bytes. It is -1 when the shell doesn't know it, and 1000000 without a shell.
  static int32_t GetSDCardAvailableSizeInMB();
  static Engine::Text GetSDTotalSize();
  /// The size of the storage in megabytes of 10^6 bytes, or the free space when the size can't be read. It is 50000
  /// without a shell.
  static int32_t GetSDTotalSizeInMB();
  static Engine::Text GetAge4Umeng();
  static int32_t GetAppAge();  ///< The child's age. It is 0 when the shell doesn't know it, and 5 without a shell.

 private:
  HIDDEN static Engine::Value CallOrNone(const Engine::Text& method, const Engine::Array<Engine::Value>& args);
};

}  // namespace Lumora::Nimbra::Product
