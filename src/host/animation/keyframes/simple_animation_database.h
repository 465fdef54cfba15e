#pragma once

#include "engine/core/array.h"
#include "host/animation/keyframes/simple_animation_data.h"

namespace Lumora::Nimbra::SimpleAnim {

/// All animations that are loaded, in groups: one for each running sub-app, named by its id, and "__incl__" for those that
/// ship with the app.
///
///     SimpleAnimationDatabase::Load(json, "my-game");
///     SimpleAnimationDataPtr hop = SimpleAnimationDatabase::Find("hop");
class SimpleAnimationDatabase {
  REFLECT()
 public:
  /// What happens to a record whose `guid` the group has already.
  enum class LoadStrategy {
    DontOverride,    ///< The group keeps its own.
    Override,        ///< The new record takes the place of the old one.
    ClearBeforeLoad  ///< The group is emptied first. Then the first record with a `guid` stays.
  };

  /// Adds the records of a JSON text to a group. Text that can't be read is logged and changes nothing.
  static void Load(const Engine::Text& jsonData, const Engine::Text& groupName = "default",
                   LoadStrategy strategy = LoadStrategy::DontOverride);
  static void Load(const Engine::Bytes& bytes, const Engine::Text& groupName = "default",
                   LoadStrategy strategy = LoadStrategy::DontOverride);
  /// The first animation with this name, itself and not a copy, or none. Without a group all are searched, those of the
  /// app first.
  static SimpleAnimationDataPtr Find(const Engine::Text& animationName, const Engine::Text& groupName = nullptr);
  /// Removes a group. Whoever plays one of its animations can go on with that.
  static void Clear(const Engine::Text& groupName);
};

}  // namespace Lumora::Nimbra::SimpleAnim
