#pragma once

#include "engine/core/event.h"
#include "host/base/global/mono_singleton.h"

namespace Lumora::Nimbra::Product {

/// Receives the older messages of the native shell. A scene or hot code has to add it to the object that gets the
/// messages.
///
///     SceneObject::Find("NativePluginEventHandler")->AddComponent<LegacyNativeEventHandler>();
///     LegacyNativeEventHandler::Ins()->OnLumoraUpdate += ...;
///
/// Messages set the flags. The code that reads a flag has to reset it.
class LegacyNativeEventHandler : public Corla::MonoSingleton<LegacyNativeEventHandler> {
  REFLECT()
 public:
  Engine::Event<Engine::Text> OnCloseUpdateBabyInfoDialog;
  Engine::Event<Engine::Text> OnLumoraUpdate;

  PROPERTY static bool IsCloseRecomendView() { return _isCloseRecomendView; }
  static void SetIsCloseRecomendView(bool value) { _isCloseRecomendView = value; }
  PROPERTY static bool IsCloseVideoAd() { return _isCloseVideoAd; }
  static void SetIsCloseVideoAd(bool value) { _isCloseVideoAd = value; }
  PROPERTY static bool IsCloseAdPlane() { return _isCloseAdPlane; }
  static void SetIsCloseAdPlane(bool value) { _isCloseAdPlane = value; }
  inline static Engine::Action<> OnMoviceComplete;  ///< Called when a movie that the shell plays has ended.

  // The messages.
  void closeRecommendView(const Engine::Text&) { _isCloseRecomendView = true; }
  void removeUnused();
  void CloseAdPlane(const Engine::Text&) { _isCloseAdPlane = true; }
  void VUNGLE_COMPLETE(const Engine::Text&) { _isCloseVideoAd = true; }
  void CLOSE_AD_CALLBACK(const Engine::Text&) { _isCloseVideoAd = true; }
  void CLS_NAD_IMG(const Engine::Text&) { _isCloseVideoAd = true; }
  void PLAY_MOVIE_CALLBACK(const Engine::Text& result);
  void PHOTOGRAPH_CALLBACK(const Engine::Text&) {}
  void OPEN_ALBUM_CALLBACK(const Engine::Text&) {}
  void UNINSTALL_CALLBACK(const Engine::Text&) {}
  void CLOSE_UPDATEBABYINFODIALOG_CALLBACK(const Engine::Text& data);
  void LUMORAUPDATE_CALLBACK(const Engine::Text& data);
  void WELCOME_UI_BUS_CALLBACK();

 protected:
  /// A game that is played again may add another receiver to the object that hears the shell. If the object were
  /// destroyed for that, the shell could tell the app nothing any more.
  bool DestroyWhenMultiple() const override { return false; }
  void OnQuit() override;

 private:
  HIDDEN inline static bool _isCloseRecomendView = false;
  HIDDEN inline static bool _isCloseVideoAd = false;
  HIDDEN inline static bool _isCloseAdPlane = false;
};

}  // namespace Lumora::Nimbra::Product
