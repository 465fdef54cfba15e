#pragma once

#include <mutex>
#include <optional>

#include "engine/scene/scene_object.h"

namespace Engine {

/// The code of a game, as the host sees it that works for it. What a game makes, keeps, registers or sets belongs to its
/// code and goes with it. Whoever keeps something for games notes for whom:
///
///     struct Listener { Text name; std::shared_ptr<HotCode> owner = HotCode::Calling(); };
///     std::erase_if(listeners, [](const Listener& each) { return HotCode::HasLeft(each.owner); });
///
/// What can't wait until somebody looks is done by `AtEnd`:
///
///     HotCode::AtEndOfCaller([names = names] { Names() = names; });
///     names.Set(layer, name);
///
/// Any thread may use it.
class HotCode : public std::enable_shared_from_this<HotCode> {
 public:
  /// The code whose call this thread carries out. None while the host works for itself.
  static std::shared_ptr<HotCode> Calling();
  /// Whether what belongs to this owner doesn't count any more. None is the host, which stays.
  static bool HasLeft(const std::shared_ptr<HotCode>& owner) { return owner && owner->_hasLeft; }

  /// While one lives, the thread works for the host itself, whoever has called it, and with the host's own services.
  class HostWork {
   public:
    static bool IsGoingOn() { return _depth > 0; }
    HostWork() { ++_depth; }
    HostWork(const HostWork&) = delete;
    ~HostWork() { --_depth; }

   private:
    friend HotCode;
    static thread_local int _depth;
  };

  /// Has the object destroyed when the game ends.
  void Own(const Ref<Object>& object);
  /// Has `undo` called when the game ends, on the main thread. What was added last comes first.
  void AtEnd(Action<> undo);
  /// The same for the game that calls. What the host does for itself is never undone.
  static void AtEndOfCaller(Action<> undo) {
    if (const auto guest = Calling()) guest->AtEnd(std::move(undo));
  }
  /// Notes the value of a static member that the game is about to change. It comes back when the game ends, unless the
  /// host has changed the member itself since the game was left.
  void Remember(const MemberInfo& member, Delegate<Value()> get, Action<const Value&> set);

  /// From now on, nothing that the game has installed counts. Its code may still run for a while. For the main thread.
  void Leave();
  /// Takes everything away that belongs to the game. Its code should still be able to run, since the objects get their
  /// last callbacks. Errors are logged. On another thread than the main one, this only begins the end.
  void End();

  /// For the interpreter: tells whose code runs on the calling thread.
  static void SetSource(std::shared_ptr<HotCode> (*calling)());

 private:
  template <class T>
  std::vector<T> Take(std::vector<T>& list) {
    std::lock_guard lock(_mutex);
    return std::exchange(list, {});
  }

  struct Changed {
    const MemberInfo* member;
    Delegate<Value()> get;
    Action<const Value&> set;
    std::optional<Value> atLeaving = {};
  };
  static void PutBack(const Changed& changed, const HotCode* guest);

  std::atomic<bool> _hasLeft = false;
  std::mutex _mutex;
  std::vector<Changed> _changed;
  std::vector<Ref<Object>> _objects;
  size_t _pruneAt = 64;
  std::vector<Action<>> _undos;
};

}  // namespace Engine
