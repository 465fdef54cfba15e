/*
 * Delivers messages to the listeners of a key and passes queries to the key's processor. `Send`
 * walks the live list by index and releases the lock around each call, so listeners may add,
 * remove, send or purge meanwhile. Removal therefore only empties a place, and `_evtInvokeCount`,
 * which counts running messages of all keys, holds back the compaction that would shift indexes.
 * All queries pass through `Ask`, which turns a processor's errors into finished, failed answers.
 */
#include "host/services/cast/caster.h"

#include <algorithm>

#include "engine/core/by_hash.h"
#include "engine/core/stand_in.h"
#include "engine/tasks/main_thread.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::Cast {

using namespace Engine;

namespace Default {
namespace {

using Result = Cast::AnswerResult;

// Finished from the start, so whoever waits for it goes on at once.
std::shared_ptr<Cast::Answer> Failed(ErrorPtr error = nullptr) {
  return std::make_shared<Cast::Answer>(std::make_shared<Result>(false, nullptr, std::move(error)));
}

}  // namespace

/// Who listens for one key, in the order of coming.
class Caster::Listeners {
 public:
  void Add(const Callback& callback) {
    if (Find(callback)) return;
    // The size is read before the insertion, so `place` is the listener's own index: 0 for the
    // first one.
    const auto& added = _all.emplace_back(std::make_unique<Listener>(callback, _all.size()));
    _byCallback.Add(added->entry, HashOf(callback));
  }
  void Remove(const Callback& callback) {
    if (const Listener* listener = Find(callback)) Remove(listener->place);
  }
  void Remove(size_t place) {
    const auto removed = std::exchange(_all[place], nullptr);  // its owner may go with it and come back here
    if (removed) ++_gaps;
  }
  void Clear() {
    // The old listeners are destroyed on return, when the list is already empty and consistent. A
    // `Send` that is walking it sees `End` at 0 and stops.
    const auto removed = std::exchange(_all, {});
    _gaps = 0;
  }

  size_t Count() const { return _all.size() - _gaps; }
  size_t End() const { return _all.size(); }
  std::optional<Callback> At(size_t place) const {
    return place < _all.size() && _all[place] ? std::optional(_all[place]->callback) : std::nullopt;
  }
  /// Not while a message is on its way. It costs no more than the removals that have made the gaps.
  void CloseGaps() {
    // With 10 places and 5 gaps nothing happens, as 5 are still in use; a sixth gap leaves 4 and
    // the list is compacted.
    if (_gaps <= Count()) return;
    std::erase(_all, nullptr);
    // `Remove` uses `place` as an index, so it must follow the move.
    for (size_t place = 0; place < _all.size(); ++place) _all[place]->place = place;
    _gaps = 0;
  }

 private:
  struct Listener {
    Callback callback;
    size_t place;
    ByHash<Listener>::Entry entry{*this};
  };
  static size_t HashOf(const Callback& callback) {
    // Different callbacks may share a hash; the comparison in `Find` decides.
    return reinterpret_cast<size_t>(callback.plain ? callback.plain.Identity() : callback.withData.Identity());
  }
  const Listener* Find(const Callback& callback) const {
    const Listener* found = nullptr;
    _byCallback.Visit(HashOf(callback), [&](const Listener& each) {
      if (each.callback == callback) found = &each;
    });
    return found;
  }

  // Held by pointer because `entry` refers to its listener, whose address must not change when the
  // vector grows.
  std::vector<std::unique_ptr<Listener>> _all;  // with gaps
  size_t _gaps = 0;
  ByHash<Listener> _byCallback;
};

void Caster::AddListener(const Text& key, const Callback& callback) {
  if (key == nullptr) throw ArgumentNullException("key");
  const Lock lock(_mutex);
  auto& listeners = _evtDict[key];
  if (!listeners) listeners = std::make_shared<Listeners>();
  listeners->Add(callback);
}

void Caster::RemoveListener(const Text& key, const Callback& callback) {
  const Lock lock(_mutex);
  const auto listeners = _evtDict.Get(key);
  if (!listeners) return;
  listeners->Remove(callback);
  if (!_evtInvokeCount) listeners->CloseGaps();
}

void Caster::Remove(const Text& key) {
  const Lock lock(_mutex);
  auto listeners = _evtDict.Get(key);
  if (!listeners) return;
  // A listener added to this key from now on gets a new list, so a message still walking the old
  // one doesn't reach it.
  _evtDict.Remove(key);
  listeners->Clear();
}

bool Caster::Send(const Text& key, const Value& data) {
  auto alive = shared_from_this();  // a listener may kill it and drop the last reference
  std::unique_lock lock(_mutex);    // but not while listeners are called
  auto listeners = _evtDict.Get(key);
  if (!listeners) return false;
  // One more would wrap the counter to 0, and gaps would be closed under a running message.
  if (_evtInvokeCount == UINT8_MAX) throw StackOverflowException();
  const auto leave = [](uint8_t* count) { --*count; };
  std::unique_ptr<uint8_t, decltype(leave)> dispatch(&++_evtInvokeCount, leave);
  // `End` is read anew each round, which lets the walk reach listeners added by earlier ones.
  for (size_t i = 0; i < listeners->End(); ++i) {
    // A copy, so the callback outlives its own removal while it runs.
    const auto listener = listeners->At(i);
    if (!listener) continue;
    if (!listener->plain.IsAlive() || !listener->withData.IsAlive()) {
      listeners->Remove(i);
      continue;
    }
    lock.unlock();
    try {
      if (listener->plain) listener->plain();
      else if (listener->withData) listener->withData(data);
    } catch (...) {
      Log::Exception();
    }
    lock.lock();
  }
  // Counted down before the test. In a nested send of the same key the inner one goes from 2 to 1
  // and leaves the gaps; the outer one reaches 0 and may close them.
  dispatch.reset();
  if (!_evtInvokeCount) listeners->CloseGaps();
  return listeners->Count() > 0;
}

void Caster::Purge() {
  const Lock lock(_mutex);
  auto listeners = std::exchange(_evtDict, {});  // as in `Remove`
  auto processors = std::exchange(_queryDict, {});
}

void Caster::AddQueryProcessor(const Text& key, const std::shared_ptr<IQueryProcessor>& processor) {
  if (key == nullptr) throw ArgumentNullException("key");
  const Lock lock(_mutex);
  if (!IsAlive(_queryDict.Get(key))) _queryDict.Remove(key);  // a sub-app's that has ended
  if (!_queryDict.Add(key, processor)) {
    throw InvalidOperationException("已经有名为" + key + "的processor在之前注册了！");
  }
}

void Caster::RemoveQueryProcessor(const Text& key) {
  const Lock lock(_mutex);
  _queryDict.Remove(key);
}

std::shared_ptr<Caster::IQueryProcessor> Caster::Processor(const Text& key) const {
  const Lock lock(_mutex);
  return _queryDict.Get(key);
}

Caster::AnswerPtr Caster::Ask(bool isAsync, const Text& key, const Value& data) {
  if (key.IsEmpty()) throw ArgumentNullException("key");
  auto processor = Processor(key);
  if (!processor || !IsAlive(processor)) {
    Log::Info("未注册名为" + key + "请求处理对象。");
    return Failed();
  }
  AnswerPtr answer;
  try {
    // Thrown inside the `try`, so the wrong kind of query gives a logged, failed answer instead of
    // an exception to the caller.
    if (processor->IsAsync() != isAsync) {
      throw Exception(
          isAsync ? "名为key的请求为同步方法，请改用Query请求" : "名为key的请求为异步方法，请改用QueryAsync请求");
    }
    answer = processor->Process(data ? Cast::ToJson(data) : nullptr);
  } catch (...) {
    ErrorPtr error = CurrentError();
    Log::Exception(error);
    return Failed(error);
  }
  if (!answer) return Failed();
  if (answer->IsDone()) return answer;
  auto relayed = std::make_shared<Answer>();
  // The processor's answer holds this callback, so a strong pointer back to it would keep both
  // alive forever.
  GeneralAwaiter(answer).AddCallback([relayed, answer = std::weak_ptr(answer)] {
    relayed->SetResult(answer.lock()->RawResult());
  });
  return relayed;
}

Task<Caster::AnswerPtr> Caster::QueryAsync(Text key, Value data) {
  // `Ask` never returns null, so the answer can be awaited unchecked.
  AnswerPtr answer = Ask(true, key, data);
  co_await answer;
  co_return answer;
}

void Caster::QueryCallback(const Text& key, const Action<AnswerPtr>& callback, const Value& data) {
  AnswerPtr answer = Ask(true, key, data);
  if (!callback) return;
  GeneralAwaiter(answer).AddCallback([answer = std::weak_ptr(answer), callback] {
    // The strong pointer taken here keeps the answer until the main thread gets to it. The
    // callback's owner may end in between, hence the check just before the call.
    MainThread::RunOrPost([answer = answer.lock(), callback] {
      if (callback.IsAlive()) callback(answer);
    });
  });
}

}  // namespace Default
}  // namespace Pivra::Impl::Cast
