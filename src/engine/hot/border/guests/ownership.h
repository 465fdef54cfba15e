#pragma once

#include <optional>

#include "engine/hot/border/crossing.h"
#include "engine/scene/hot_code.h"

/// What hot code does with scene objects, and whose they are then. Marks where the members are declared say which ones
/// matter:
/// - `Makes`: the result is the game's, and goes with it.
/// - `Moves`: it may bring the object among those that survive loads, which makes it the game's.
/// - `SparesHost`: it isn't done to what the host keeps across loads. The way out of the game needs that, and the shell
///   finds its listeners by their names.
///
/// `Guests::Keep` does the same for objects that hot code constructs.
namespace Engine::Hot {

/// Whether the object is a scene object or a component. The host refers to those by a `Ref`, which keeps nothing. It holds
/// all other engine objects, such as textures, by shared pointers.
bool IsOfScene(const Engine::Object& object);

/// Whether the first argument of a call, or its `this`, is an object that the host keeps across loads, or a part of one.
bool IsKeptByHost(Thread& thread, std::byte* arguments);

/// While one lives, hot code moves an object.
class Moving {
 public:
  Moving(HotCode& game, const Value& object);
  Moving(const Moving&) = delete;
  ~Moving();

 private:
  HotCode& _game;
  Ref<SceneObject> _object, _root;
};

}  // namespace Engine::Hot
