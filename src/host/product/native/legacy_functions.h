#pragma once

#include "engine/native/native.h"

namespace Lumora::Nimbra::Product {

/// Calls into the native shell: by the method's name, or through a wrapper for each feature. Each returns when the
/// shell has answered, and what goes wrong there is a `NativeException` here. For the main thread.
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

  static void OpenSettings();  ///< Fails without a shell.
  static Engine::Text OpenProtocol(const Engine::Text& url);
  static void ShowToast(const Engine::Text& str);

  static void SetKeyChain(const Engine::Text& key, const Engine::Text& value);
  static Engine::Text GetKeyChain(const Engine::Text& key);  ///< Empty when there is none.
  static bool DeleteKeyChain(const Engine::Text& key);       ///< True, whatever happens.

  /// The switch of an ad: "0", or else "1", also when the shell fails. Of "welcome_re_state", its own text or "2".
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
  static bool ShowInsertScreenNative();  ///< True, whatever happens.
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

  static void ShowClosingAdvertisement();  ///< Asks whether to leave the app.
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

  static Engine::Text GetDeviceModel();  ///< Never absent.
  static Engine::Text GetAndroidID();
  static float GetScreenSizeOfDevice();
  static int32_t GetSDCardAvailableSizeInMB();  ///< Of 2^20 bytes. -1 when the shell doesn't say; 1000000 without one.
  static Engine::Text GetSDTotalSize();
  static int32_t
  GetSDTotalSizeInMB();  ///< Of 10^6 bytes; the free ones when the size can't be read. 50000 without a shell.
  static Engine::Text GetAge4Umeng();
  static int32_t GetAppAge();  ///< 0 when the shell doesn't say; 5 without one.

 private:
  HIDDEN static Engine::Value CallOrNone(const Engine::Text& method, const Engine::Array<Engine::Value>& args);
};

}  // namespace Lumora::Nimbra::Product
