#pragma once

#include "engine/particles/particle_system.h"
#include "host/assets/effects/effect_holder.h"
#include "host/services/res/res.h"

namespace Lumora::Nimbra::Effects {

/// Loads effects, which are templates with particle systems, and shows, plays and stops those in the scene.
///
///     EffectManager::Init(Res::GetManager("App"));
///     EffectManager::Load("effects/bubbles.template", bathtub->GetTransform());
///     EffectManager::PlayHolders("Sparks", nullptr);                      // the places of that name, in the whole scene
///
/// An effect is found by its `EffectIdentity`, a place by its `EffectHolder`. Loads never throw: an error is logged, and
/// the result is none. Searches go through all objects of `ancestor`, inactive ones too, and through the whole active
/// scene when it is none, which is slow.
class EffectManager {
  REFLECT()
 public:
  using IdentityRef = Engine::Ref<EffectIdentity>;
  using HolderRef = Engine::Ref<EffectHolder>;
  using ObjectRef = Engine::Ref<Engine::SceneObject>;

  PROPERTY static Pivra::Res::IResourceManagerPtr Res();  ///< The manager that effects are loaded from.
  static void SetRes(const Pivra::Res::IResourceManagerPtr& value);
  static void Init(const Pivra::Res::IResourceManagerPtr& res);
  static void ClearUp();

  // Places an effect below `ancestor`, or at the top of the scene when that is none. The first two also activate it.
  static Engine::Ref<Engine::Transform> Load(const Engine::Text& address,
                                             const Engine::Ref<Engine::Transform>& ancestor);
  static Engine::Task<Engine::Ref<Engine::Transform>> LoadAsync(
      Engine::Text address, Engine::Ref<Engine::Transform> ancestor, Engine::CancelToken token = {});
  static ObjectRef LoadIdentity(const Engine::Text& address, const Engine::Ref<Engine::Transform>& ancestor);
  // Returns the template alone.
  static ObjectRef PreloadIdentity(const Engine::Text& address);
  static Engine::Task<ObjectRef> PreloadIdentityAsync(Engine::Text address, Engine::CancelToken token = {});

  static std::vector<IdentityRef> GetIdentities(const ObjectRef& ancestor);
  static std::vector<HolderRef> GetHolders(const ObjectRef& ancestor);
  /// The active effects of the first holder with this name. A blank name means any holder.
  static Engine::Array<IdentityRef> GetIdentities(const Engine::Text& holderName, const ObjectRef& ancestor);
  static Engine::Array<IdentityRef> GetIdentitiesInactive(const Engine::Text& holderName, const ObjectRef& ancestor);
  static Engine::Array<IdentityRef> DoGetIdentitiesInactive(const Engine::Text& holderName, const ObjectRef& ancestor,
                                                            bool includeInactive);

  // All effects with this address. A blank one means all effects, except for the first two, which refuse it.
  static void ShowIdentities(const Engine::Text& address, const ObjectRef& ancestor);
  static void HideIdentities(const Engine::Text& address, const ObjectRef& ancestor);
  static void PlayIdentities(const Engine::Text& address, const ObjectRef& ancestor);
  static void StopIdentities(const Engine::Text& address, const ObjectRef& ancestor);
  static void StopIdentitiesForParticle(const Engine::Text& address, const ObjectRef& ancestor, bool withChildren,
                                        Engine::ParticleStop stopBehavior);
  static void DestoryIdentities(const Engine::Text& address, const ObjectRef& ancestor);

  // The effects of all holders with this name, or of all holders when it is blank. `ShowHolders` and `PlayHolders` load the
  // effect where a holder has none, unless it loads by itself.
  static void ShowHolders(const Engine::Text& holderName, const ObjectRef& ancestor);
  static void HideHolders(const Engine::Text& holderName, const ObjectRef& ancestor);
  static void PlayHolders(const Engine::Text& holderName, const ObjectRef& ancestor);
  static void StopHolders(const Engine::Text& holderName, const ObjectRef& ancestor);
  static void StopHoldersForParticle(const Engine::Text& holderName, const ObjectRef& ancestor, bool withChildren,
                                     Engine::ParticleStop stopBehavior);
  static void DestoryHolders(const Engine::Text& holderName, const ObjectRef& ancestor);
  /// Loads the effects only of those holders that have none yet.
  static void PreloadHolders(const Engine::Text& holderName, const ObjectRef& ancestor);
  /// Loads one more effect for each holder, whatever it has.
  static void NewIdentityFromHolder(const Engine::Text& holderName, const ObjectRef& ancestor);

  /// Loads the holder's effect and places it, inactive.
  static IdentityRef PreloadHolder(const HolderRef& holder);
  /// Activates an effect and plays its particle systems. The effect's own object must have one, or else those below it
  /// aren't played either.
  static void PlayEffect(const IdentityRef& identity);
  static void StopEffect(const IdentityRef& identity);  ///< Particles that fly already go on.
  static void StopEffectForParticle(const IdentityRef& identity, bool withChildren, Engine::ParticleStop stopBehavior);
};

}  // namespace Lumora::Nimbra::Effects
