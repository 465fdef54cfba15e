#pragma once

#include "engine/tasks/cancellation.h"
#include "host/assets/effects/effect_identity.h"

namespace Lumora::Nimbra::Effects {

/// Marks a place for an effect, which `EffectManager` finds by the name of the scene object.
///
///     {"type": "EffectHolder", "address": "effects/bubbles.template", "autoLoad": true, "delayTime": 1.5, "positionKey": "left"}
class EffectHolder : public Engine::Component {
  REFLECT()
 public:
  bool autoLoad = false;  ///< Loads the effect when the holder starts.
  /// How long `autoLoad` waits, in real seconds. With a negative delay the effect comes at once, and `positionKey` doesn't
  /// count.
  float delayTime = 0;
  Engine::Text positionKey;  ///< Which of the effect's `transforms` places it.
  Engine::Text materialKey;  ///< Kept for the holder's users.

  PROPERTY const Engine::Text& Guid() const { return _guid; }
  void SetGuid(const Engine::Text& value) { _guid = value; }
  /// The key of the effect's template. A new one destroys all objects below the holder at once, and loads the new effect.
  PROPERTY const Engine::Text& Address() const { return _address; }
  void SetAddress(const Engine::Text& value);
  /// Sets another address, too, but the old objects are destroyed only at the end of the frame.
  MARK(name("SetAddress")) void ReplaceAddress(const Engine::Text& address);
  /// Whether a load at the start lets the frame go on. It only matters with a negative delay, and for preloading.
  PROPERTY bool IsLoadAsync() const { return _isLoadAsync; }
  void SetIsLoadAsync(bool value) { _isLoadAsync = value; }
  /// Whether the holder loads the template when it starts, without showing anything.
  PROPERTY bool IsProload() const { return _isProload; }

  void LoadEffectDelay();  ///< `LoadEffectAsync` for callers that don't wait.
  /// Loads the effect after the delay, and places it. Another call meanwhile takes the place of the first.
  Engine::Task<> LoadEffectAsync();
  /// Moves an effect to the place with the key `positionKey`, if the effect has one.
  void ApplyTransformInfo(const Engine::Ref<Engine::Transform>& identity) const;

  // These call the functions of `EffectManager` with the same names for this holder and for all below it that have its
  // name.
  void Show();
  void Hide();
  void Play();
  void Stop();

 protected:
  void OnStart() override;
  void OnDestroy() override;

 private:
  HIDDEN static Engine::Task<> LoadLater(std::shared_ptr<EffectHolder> self);
  HIDDEN Engine::CancelToken NewToken();

  MARK(Stored) Engine::Text _guid;
  MARK(Stored) Engine::Text _address;
  MARK(Stored) bool _isLoadAsync = false;
  MARK(Stored) bool _isProload = false;
  HIDDEN Engine::CancelSource _cancellation = nullptr;
};

}  // namespace Lumora::Nimbra::Effects
