/*
 * Tells objects of the scene from the host's other engine objects, and hands what hot code moved
 * among the kept ones over to the game.
 */
#include "engine/hot/border/guests/ownership.h"

#include "engine/scene/scene.h"

namespace Engine::Hot {

bool IsOfScene(const Engine::Object& object) {
  return dynamic_cast<const Component*>(&object) || dynamic_cast<const SceneObject*>(&object);
}

bool IsKeptByHost(Thread& thread, std::byte* arguments) {
  Object* given = *reinterpret_cast<Object**>(arguments);
  const Proxy* proxy = given ? Proxy::Of(*thread.runtime.heap, *given) : nullptr;
  if (!proxy) return false;  // what derives from a hot class is the game's
  const auto object = proxy->value.As<Ref<Engine::Object>>();
  const auto component = object.As<Component>();
  const auto place = component ? component->Owner() : object.As<SceneObject>();
  return place && Scene::Keeps(*place) && !thread.runtime.guest->Owns(object);
}

Moving::Moving(HotCode& game, const Value& object) : _game(game), _object(object.As<Ref<SceneObject>>()) {
  // `_root` stays null for an object that is kept already, and the destructor then does nothing.
  if (_object && !Scene::Keeps(*_object)) _root = _object->Root();
}

Moving::~Moving() {
  // When the former root is kept by now, the whole tree came along, so the game gets the root.
  // Otherwise the object left its tree, and the game gets just that.
  if (_root && _object && Scene::Keeps(*_object)) _game.Own(Scene::Keeps(*_root) ? _root : _object);
}

}  // namespace Engine::Hot
