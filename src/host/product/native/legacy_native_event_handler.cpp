/*
 * Relays messages of the native shell to whoever has subscribed. Nothing is queued: an event or
 * the static movie callback runs inside the message's own call, so a listener has to subscribe
 * before the message comes.
 */
#include "host/product/native/legacy_native_event_handler.h"

#include "engine/application/app.h"
#include "engine/core/console.h"
#include "host/base/reflection/reflection_extensions.h"
#include "host/base/reflection/reflection_util.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;

void LegacyNativeEventHandler::removeUnused() { App::MemoryIsShort()(); }

void LegacyNativeEventHandler::PLAY_MOVIE_CALLBACK(const Text& result) {
  const Ref<LegacyNativeEventHandler> first = Ins();
  if (first && first != this) return;  // all receivers hear the message, and they have one callback
  // Both "0" and "1" end the movie, and other texts are ignored. The callback stays set
  // afterwards.
  if ((result == "0" || result == "1") && OnMoviceComplete) OnMoviceComplete();
}

void LegacyNativeEventHandler::CLOSE_UPDATEBABYINFODIALOG_CALLBACK(const Text& data) {
  OnCloseUpdateBabyInfoDialog(data);
}

void LegacyNativeEventHandler::LUMORAUPDATE_CALLBACK(const Text& data) {
  Console::Info("LUMORAUPDATE_CALLBACK");
  OnLumoraUpdate(data);
}

void LegacyNativeEventHandler::WELCOME_UI_BUS_CALLBACK() {
  Console::Info("WELCOME_UI_BUS_CALLBACK0");
  const TypeInfo* velocar =
      Corla::ReflectionUtil::FindType(*TypeOf<LegacyNativeEventHandler>().assembly, "Lumora.Product.Velocar.Velocar");
  // The class is looked up by name, so an assembly without it ends the message here.
  if (!velocar) return;
  ReflectionExtensions::Reflection(velocar).Invoke("Enter");
  Console::Info("WELCOME_UI_BUS_CALLBACK1");
}

void LegacyNativeEventHandler::OnQuit() { Console::Info("Application is Quiting!!!"); }

}  // namespace Lumora::Nimbra::Product
