/*
 * Manages the tree of scene objects and the components on them. An object is owned by the list it
 * stands in, its parent's children or its scene's roots, and `MoveTo` changes that list together
 * with the links `_parent` and `_scene`, of which one at most is set. Changes of activity or
 * parent then refresh the components of the whole subtree. Destruction has two parts: `End`
 * expires the subtree at once, and a queued function stops and retires the components and takes
 * the object out of its list.
 */
#include "engine/scene/scene_object.h"

#include <algorithm>
#include <unordered_map>

#include <fmt/format.h>

#include "engine/core/guarded.h"
#include "engine/core/original_of.h"
#include "engine/core/slow_assert.h"
#include "engine/core/types.h"
#include "engine/scene/destructions.h"
#include "engine/scene/scene.h"
#include "engine/scene/timed_calls.h"

namespace Engine {

namespace {

/// What the marks of a component's class and those above it ask for.
struct Rules {
  std::vector<const TypeInfo*> required;
  const TypeInfo* single = nullptr;  // the class of which an object has one at most
};

/// A class as a mark names it: in the same namespace as the marked one, or in one around that, or by its full name.
const TypeInfo& FindNear(const TypeInfo& marked, std::string_view name) {
  // In the namespace `Game.Ui.Menu`, the name `Panel` is tried as `Game.Ui.Menu.Panel`,
  // `Game.Ui.Panel` and `Game.Panel`, and after the loop as plain `Panel`. The nearest one wins.
  for (std::string_view space = marked.Namespace();; space = space.substr(0, space.rfind('.'))) {
    if (const TypeInfo* found = Types::Find(fmt::format("{}.{}", space, name))) return *found;
    if (space.find('.') == space.npos) break;
  }
  if (const TypeInfo* found = Types::Find(name)) return *found;
  throw InvalidOperationException(fmt::format("{} requires {}, which is no class.", marked.FullName(), name));
}

const Rules& RulesOf(const TypeInfo& type) {
  // References to the elements of an unordered map stay valid when it grows. `Add` depends on
  // that: it holds on to its rules while `AddComponent` looks up those of other classes.
  static auto& known = *new std::unordered_map<const TypeInfo*, Rules>();
  auto [entry, isNew] = known.try_emplace(&type);
  if (!isNew) return entry->second;
  Rules rules;
  for (const TypeInfo* above = &type; above; above = above->Base()) {
    for (const Mark& mark : above->marks) {
      // The walk goes up, so the highest marked class wins. If `Shape` and a class `Box` below it
      // are both marked, an object with a `Box` can take no other `Shape` either.
      if (mark.name == "Single") rules.single = above;
      if (mark.name != "Requires") continue;
      rules.required.push_back(&FindNear(*above, mark.arguments));
    }
  }
  return known[&type] = std::move(rules);
}

}  // namespace

SceneObject::SceneObject(Text name) {
  Object::SetName(std::move(name));
  auto transform = std::make_shared<Transform>();
  // Done by hand, because `Attach` would copy the placement of a present transform. The transform
  // stands first in the list from here on, and `Attach` relies on that when it replaces it.
  transform->_owner = this;
  _transform = transform.get();
  _components.push_back(std::move(transform));
}

// Children and components point back here without owning the object, so those that outlive it have
// to lose that pointer.
SceneObject::~SceneObject() {
  // Somebody may still hold their memory.
  for (const auto& child : _children) child->_parent = nullptr;
  for (const auto& component : _components) component->_owner = nullptr;
}

Ref<SceneObject> SceneObject::Create(Text name) {
  auto object = std::make_shared<SceneObject>(std::move(name));
  // Can't be done by the constructor: `MoveTo` calls `shared_from_this`, which needs a shared
  // pointer that owns the object already. Afterwards the scene's list of roots owns it.
  object->MoveTo(nullptr, Scene::Active().Get());
  return object.get();
}

namespace {
// Goes depth first. For `Car/Door`, each object is first compared with the whole text, then, if it
// is called `Car`, asked for a child `Door`, and then searched below in the same way, so the path
// may begin at any depth. An object that is skipped hides all that is below it.
SceneObject* FindBelow(std::span<const std::shared_ptr<SceneObject>> objects, std::string_view path, bool inactiveToo) {
  const size_t slash = path.find('/');
  for (const auto& object : objects) {
    if (object->IsDestroyed() || !(inactiveToo || object->ActiveSelf())) continue;
    if (object->Name() == path) return object.get();  // sounds play on objects with slashes in their names
    if (slash != path.npos && object->Name() == path.substr(0, slash)) {
      if (const Ref<SceneObject> child = object->FindChild(path.substr(slash + 1))) return child.Get();
    }
    if (SceneObject* found = FindBelow(object->Children(), path, inactiveToo)) return found;
  }
  return nullptr;
}
}  // namespace

Ref<SceneObject> SceneObject::Find(std::string_view name) { return Find(name, false); }
Ref<SceneObject> SceneObject::Find(std::string_view name, bool inactiveToo) {
  for (Scene* scene : Scene::All()) {
    if (SceneObject* found = FindBelow(scene->Roots(), name, inactiveToo)) return found;
  }
  return nullptr;
}

bool SceneObject::ActiveInHierarchy() const {
  const SceneObject* object = this;
  while (object->_activeSelf) {
    if (!object->_parent) return object->_scene != nullptr;  // templates stand in none
    object = object->_parent;
  }
  return false;
}

void SceneObject::SetActive(bool active) {
  if (active == std::exchange(_activeSelf, active)) return;
  // The whole subtree is refreshed, because an object is active only if all those above it are,
  // too.
  Refresh();
  TellParent();
}

void SceneObject::SetParent(Ref<SceneObject> parent, bool keepWorldPlacement) {
  // `IsBelow` counts the object itself, so this refuses both the object and its descendants, and
  // the tree stays free of cycles.
  if (parent && parent->IsBelow(this)) throw ArgumentException("An object can't be its own parent.", "parent");
  if (parent.Get() == _parent) return;
  // Read before the move, because these values depend on the old parent.
  const Vector3 position = _transform->Position(), scale = _transform->WorldScale();
  const Quaternion rotation = _transform->Rotation();
  // An object that loses its parent becomes a root of the scene it is in. `GetScene` has to be
  // asked before the move, while the old parent still leads there.
  MoveTo(parent.Get(), parent ? nullptr : GetScene().Get());
  if (keepWorldPlacement) {
    _transform->SetRotation(rotation);
    const Vector3 above = _parent ? _parent->_transform->WorldScale() : Vector3{1, 1, 1};
    // A world scale of 6 below a parent of scale 2 becomes a local scale of 3. Below a parent of
    // scale 0 it becomes 0 instead of a division by zero.
    auto part = [](float whole, float by) { return by == 0 ? 0 : whole / by; };
    _transform->SetLocalScale({part(scale.x, above.x), part(scale.y, above.y), part(scale.z, above.z)});
    _transform->SetPosition(position);
  }
  Refresh();
  // `Subtree` returns a list of its own with shared pointers, so a callback may change the tree
  // during the loop.
  for (const auto& component : Subtree()) {
    if (component->_created) Guarded([&] { component->OnParentChange(); });
  }
}

Ref<SceneObject> SceneObject::Root() const {
  const SceneObject* root = this;
  while (root->_parent) root = root->_parent;
  return const_cast<SceneObject*>(root);
}

// An object counts as below itself. Null gives false, as the walk then ends above the root.
bool SceneObject::IsBelow(Ref<SceneObject> other) const {
  const SceneObject* object = this;
  while (object && object != other.Get()) object = object->_parent;
  return object;
}

Ref<SceneObject> SceneObject::GetChild(int32_t index) const {
  if (index < 0 || index >= ChildCount()) throw ArgumentOutOfRangeException("index");
  return _children[static_cast<size_t>(index)].get();
}

// `_siblingIndex` is just a guess, right if that place still holds this object; otherwise all
// siblings are numbered anew. Lists can therefore change without updating it: when A leaves A, B,
// C, then B still has 1, finds C there, and gets 0.
int32_t SceneObject::SiblingIndex() const {
  const auto* siblings = const_cast<SceneObject*>(this)->Siblings();
  if (!siblings) return 0;
  const auto last = static_cast<int32_t>(siblings->size()) - 1;
  if (_siblingIndex > last || (*siblings)[static_cast<size_t>(_siblingIndex)].get() != this) {
    // Whoever asks for one number often asks for those of all siblings.
    for (int32_t i = 0; i <= last; ++i) (*siblings)[static_cast<size_t>(i)]->_siblingIndex = i;
  }
  return _siblingIndex;
}

// The index counts in the list without the object: moving A to 2 in A, B, C, D gives B, C, A, D. A
// negative index, or one beyond the end, puts it last.
void SceneObject::SetSiblingIndex(int32_t index) {
  auto* siblings = Siblings();
  if (!siblings) return;
  // Keeps the object alive between leaving the list and entering it again.
  auto self = Share();
  siblings->erase(std::ranges::find(*siblings, self));
  const auto last = static_cast<int32_t>(siblings->size());
  siblings->insert(siblings->begin() + (index < 0 ? last : std::min(index, last)), std::move(self));
  TellParent();
}

// Takes one name off the path per level. If there are two children `Arm` and the first has no
// `Hand`, then `Arm/Hand` is still found in the second. Inactive children are found, too.
Ref<SceneObject> SceneObject::FindChild(std::string_view path) const {
  const std::string_view name = path.substr(0, path.find('/'));
  for (const auto& child : _children) {
    if (child->IsDestroyed() || child->Name() != name) continue;
    if (name.size() == path.size()) return child.get();
    if (const Ref<SceneObject> found = child->FindChild(path.substr(name.size() + 1))) return found;
  }
  return nullptr;
}

// Only a root has `_scene` set, so a child asks its way up. Objects that stand in no scene give
// null.
Ref<Scene> SceneObject::GetScene() const { return _parent ? _parent->GetScene() : _scene; }

void SceneObject::MoveToScene(Ref<Scene> scene) {
  if (!scene) throw ArgumentNullException("scene");
  // A child can't be in another scene than its parent, so the whole tree moves, from its root.
  if (_parent) _parent->MoveToScene(scene);
  else if (scene.Get() != _scene) MoveTo(nullptr, scene.Get());
}

void SceneObject::KeepAcrossLoads() { MoveToScene(&Scene::Kept()); }

Ref<Component> SceneObject::AddComponent(const TypeInfo& type) {
  auto component = type.Create().As<std::shared_ptr<Component>>();
  Component* added = component.get();
  Add(std::move(component));
  return added;
}

namespace {
bool IsA(const Ref<Component>& component, const TypeInfo& type) {
  if (!component) return false;
  const auto* standIn = dynamic_cast<const IStandIn*>(component.Get());
  return (!standIn || standIn->IsAlive()) && type.Accepts(ClassOf(*component));
}
}  // namespace

std::vector<Ref<Component>> SceneObject::OfType(const TypeInfo& type, std::vector<Ref<Component>> components) {
  std::erase_if(components, [&](const auto& component) { return !IsA(component, type); });
  return components;
}

Ref<Component> SceneObject::GetComponent(const TypeInfo& type) const {
  auto all = GetComponents(type);
  return all.empty() ? nullptr : all.front();
}

Ref<Component> SceneObject::GetComponentInParents(const TypeInfo& type) const {
  auto found = GetComponent(type);
  return found || !_parent ? found : _parent->GetComponentInParents(type);
}

std::vector<Ref<Component>> SceneObject::GetComponents(const TypeInfo& type) const {
  return OfType(type, GetComponents<Component>());
}

std::vector<Ref<Component>> SceneObject::GetComponentsInChildren(const TypeInfo& type, bool inactiveToo) const {
  std::vector<Ref<Component>> found;
  auto visit = [&](auto& self, const SceneObject& object) -> void {
    if (!inactiveToo && !object._activeSelf) return;
    for (const auto& component : object._components) {
      if (Ref<Component> each = component.get(); IsA(each, type)) found.push_back(std::move(each));
    }
    for (const auto& child : object._children) self(self, *child);
  };
  // The objects above matter only here, at the start. Further down the own flag of each object is
  // enough, because the visit reaches it only through active ones.
  if (inactiveToo || ActiveInHierarchy()) visit(visit, *this);
  return found;
}

// Includes inactive objects, with the components of each object before those of its children. The
// list is a copy that shares ownership, so callers may run callbacks that add, move or destroy
// things while they go through it.
SceneObject::Components SceneObject::Subtree() const {
  Components all = _components;
  for (const auto& child : _children) std::ranges::copy(child->Subtree(), std::back_inserter(all));
  return all;
}

Ref<Component> SceneObject::GetComponentInChildren(const TypeInfo& type, bool inactiveToo) const {
  auto all = GetComponentsInChildren(type, inactiveToo);
  return all.empty() ? nullptr : all.front();
}

void SceneObject::Add(std::shared_ptr<Component> component) {
  if (IsDestroyed()) throw NullReferenceException("The object has been destroyed.");
  const TypeInfo& type = ClassOf(*component);
  const Rules& rules = RulesOf(type);
  // Transforms are exempt, since each object has one from the start and `Attach` replaces it
  // instead of adding a second.
  if (rules.single && rules.single != &TypeOf<Transform>() && GetComponent(*rules.single)) {
    throw InvalidOperationException(fmt::format("{} has a {} already.", Name(), rules.single->FullName()));
  }
  // Comes before `Attach`, so that the component finds what it needs when it is refreshed.
  // `AddComponent` leads back here, which brings in what the required ones require in turn; if one
  // of them fails, the component isn't attached.
  for (const TypeInfo* required : rules.required) {
    if (!GetComponent(*required)) AddComponent(*required);
  }
  Attach(std::move(component));
}

void SceneObject::AddRequired() {
  // Goes through a copy, because `AddComponent` appends to the list. What it appends needs no
  // visit here, since `Add` has seen to its requirements.
  for (const auto& component : Components(_components)) {
    for (const TypeInfo* required : RulesOf(ClassOf(*component)).required) {
      if (!GetComponent(*required)) AddComponent(*required);
    }
  }
}

void SceneObject::Attach(std::shared_ptr<Component> component) {
  component->_owner = this;
  if (auto* transform = dynamic_cast<Transform*>(component.get())) {
    // It takes the place of the present one, in the list, too.
    transform->_localPosition = _transform->LocalPosition();
    transform->_localRotation = _transform->_localRotation;
    transform->_localScale = _transform->_localScale;
    _transform->ExpireHere();
    _transform->_owner = nullptr;
    // Has to be captured before the next line overwrites the place in the list, which has held the
    // old transform until now. The queued function keeps it alive for as long as it is queued.
    Destructions::Add([replaced = _components.front()] {});
    _components.front() = component;
    _transform = transform;
    _transform->_isStale = false;
    if (_transform->_followsParent) _transform->KeepPlace();
    _transform->MarkMoved();
    TellParent();
  } else {
    _components.push_back(component);
  }
  ++_componentVersion;
  // Comes last, when the owner and the list are set, because refreshing may run the component's
  // own code.
  component->Refresh();
}

// Puts all objects in place before it refreshes a component that has callbacks, so these find the
// whole group. Components without callbacks have no order to keep and are refreshed on the way.
void SceneObject::Enter(const std::vector<std::shared_ptr<SceneObject>>& objects, SceneObject* parent, Scene* scene) {
  std::vector<std::pair<int32_t, std::shared_ptr<Component>>> entering;
  for (const auto& object : objects) {
    object->MoveTo(parent, parent ? nullptr : scene);
    for (auto& component : object->Subtree()) {
      if (component->_hasCallbacks) entering.emplace_back(component->ExecutionOrder(), std::move(component));
      else component->Refresh();
    }
  }
  // Stable, so that equal numbers keep the order of the tree: with 0, -5, 0 the second component
  // comes first, followed by the first and the third.
  std::ranges::stable_sort(entering, {}, &std::pair<int32_t, std::shared_ptr<Component>>::first);
  for (const auto& [order, component] : entering) component->Refresh();
}

void SceneObject::Refresh() {
  for (const auto& component : Subtree()) component->Refresh();
}

// Without parent and scene, the object ends up in no list and lives only as long as somebody else
// holds it. Components aren't refreshed here; `SetParent` and `Enter` do that afterwards.
void SceneObject::MoveTo(SceneObject* parent, Scene* scene) {
  ENGINE_ASSERT_SLOW(MainThread::IsCurrent());
  ENGINE_ASSERT_SLOW(!parent || (!scene && !parent->IsBelow(this)));
  // Between the two lists this may be the only pointer that owns the object.
  auto self = Share();
  if (auto* siblings = Siblings()) {
    const auto place = std::ranges::find(*siblings, self);
    ENGINE_ASSERT(place != siblings->end());
    siblings->erase(place);
  }
  // Called on both sides of the change, for the old parent and then for the new one. `Siblings`
  // likewise depends on the links: it gives the old list above and the new one below.
  TellParent();
  _parent = parent;
  _scene = scene;
  if (auto* siblings = Siblings()) siblings->push_back(std::move(self));
  _transform->MarkMoved();
  TellParent();
}

void SceneObject::TellParent() const {
  if (_parent) _parent->_transform->OnChildrenChange();
}

std::shared_ptr<SceneObject> SceneObject::Share() { return std::static_pointer_cast<SceneObject>(shared_from_this()); }

// The list that owns the object, or null if it stands in none, as templates do.
std::vector<std::shared_ptr<SceneObject>>* SceneObject::Siblings() {
  if (_parent) return &_parent->_children;
  return _scene ? &_scene->_roots : nullptr;
}

void SceneObject::ExpireAll() {
  Expire();
  for (const auto& component : _components) component->ExpireHere();
  for (const auto& child : _children) child->ExpireAll();
}

void SceneObject::End(bool now) {
  ExpireAll();
  TellParent();
  // Those that end in the same frame leave together: a list of siblings is searched and closed up once for all of them.
  static auto& leaving = *new std::vector<SceneObject*>();
  static constexpr auto kLeave = [] {
    auto left = std::exchange(leaving, {});
    // Sorted for the binary search below. The first object of a list takes all its leaving
    // siblings with it; when their turn comes, their links are null and `Siblings` gives none. If
    // 3 of 1000 children leave, the list is gone through once instead of three times.
    std::ranges::sort(left);
    for (SceneObject* object : left) {
      auto* siblings = object->Siblings();
      if (!siblings) continue;
      // Read now, because the function below clears this object's own link as well.
      const SceneObject* parent = object->_parent;
      std::erase_if(*siblings, [&](const auto& sibling) {
        if (!std::ranges::binary_search(left, sibling.get())) return false;
        sibling->_parent = nullptr;
        sibling->_scene = nullptr;
        return true;
      });
      if (parent) parent->_transform->OnChildrenChange();
    }
  };
  auto finish = [self = Share(), now] {
    // Taken once for both loops, so that each component that is stopped is also retired, even if
    // its callback changes the tree. All are stopped before the first is retired.
    const Components components = self->Subtree();
    for (const auto& component : components) component->SetRunning(false);
    for (const auto& component : components) component->Retire();
    if (now) return self->MoveTo(nullptr, nullptr);
    // An empty list means that `kLeave` isn't queued. The first object of a batch queues it, and
    // those after it just join.
    if (leaving.empty()) Destructions::Add(kLeave);
    leaving.push_back(self.get());  // which the frame's destructions keep
  };
  // With `now`, the function runs here and is queued as well, so its steps have to bear a second
  // call. `MoveTo` does: an object without parent and scene has no list to leave.
  if (now) finish();
  Destructions::Add(finish);  // also keeps what may be running right now
}

void Destroy(Ref<Object> object, float seconds) {
  if (!object) return;
  // When the time is up, this calls `Destroy` again without a delay, which does nothing if the
  // object has gone in the meantime. Zero or a negative time goes straight to `End`.
  if (seconds > 0) TimedCalls::Add(object, seconds, [object] { Destroy(object); });
  else object->End(false);
}

void DestroyNow(Ref<Object> object) {
  if (object) object->End(true);
}

}  // namespace Engine
