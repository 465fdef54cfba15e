#include "host/services/cast/caster.h"

#include <algorithm>

#include "engine/core/stand_in.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::Cast {

using namespace Engine;

namespace Default {
namespace {

using Result = Cast::AnswerResult;

std::shared_ptr<Cast::Answer> Failed(ErrorPtr error = nullptr) {
  return std::make_shared<Cast::Answer>(std::make_shared<Result>(false, nullptr, std::move(error)));
}

}  // namespace

void Caster::AddListener(const Text& key, const Listener& listener) {
  if (key == nullptr) throw ArgumentNullException("key");
  auto& listeners = _evtDict[key];
  if (!listeners) listeners = std::make_shared<Listeners>();
  if (std::ranges::find(*listeners, listener) == listeners->end()) listeners->push_back(listener);
}

void Caster::RemoveListener(const Text& key, const Listener& listener) {
  auto listeners = _evtDict.Get(key);
  if (!listeners) return;
  auto found = std::ranges::find(*listeners, listener);  // the only one: equal ones aren't added
  if (found == listeners->end()) return;
  if (_evtInvokeCount) *found = {};
  else listeners->erase(found);
}

void Caster::Remove(const Text& key) {
  auto listeners = _evtDict.Get(key);
  if (!listeners) return;
  _evtDict.Remove(key);
  Listeners removed = std::exchange(*listeners, {});  // owners may go with them and come back here
}

bool Caster::Send(const Text& key, const Value& data) {
  auto listeners = _evtDict.Get(key);
  if (!listeners) return false;
  if (_evtInvokeCount == UINT8_MAX) throw StackOverflowException();
  auto alive = shared_from_this();  // a listener may kill it and drop the last reference
  const auto leave = [](uint8_t* count) { --*count; };
  std::unique_ptr<uint8_t, decltype(leave)> dispatch(&++_evtInvokeCount, leave);
  for (size_t i = 0; i < listeners->size(); ++i) {
    Listener listener = (*listeners)[i];  // the list may grow under it
    if (!listener.IsAlive()) {
      (*listeners)[i] = {};
      continue;
    }
    try {
      if (listener.plain) listener.plain();
      else if (listener.withData) listener.withData(data);
    } catch (...) {
      Log::Exception();
    }
  }
  dispatch.reset();
  if (!_evtInvokeCount) std::erase(*listeners, Listener());
  return !listeners->empty();
}

void Caster::Purge() {
  auto listeners = std::exchange(_evtDict, {});  // as in `Remove`
  auto processors = std::exchange(_queryDict, {});
}

void Caster::AddQueryProcessor(const Text& key, const std::shared_ptr<IQueryProcessor>& processor) {
  if (key == nullptr) throw ArgumentNullException("key");
  if (!IsAlive(_queryDict.Get(key))) _queryDict.Remove(key);  // a sub-app's that has ended
  if (!_queryDict.Add(key, processor)) {
    throw InvalidOperationException("已经有名为" + key + "的processor在之前注册了！");
  }
}

Caster::AnswerPtr Caster::Ask(bool isAsync, const Text& key, const Value& data) {
  if (key.IsEmpty()) throw ArgumentNullException("key");
  auto processor = _queryDict.Get(key);
  if (!processor || !IsAlive(processor)) {
    Log::Info("未注册名为" + key + "请求处理对象。");
    return Failed();
  }
  AnswerPtr answer;
  try {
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
  answer->AddComplete([relayed, answer = std::weak_ptr(answer)] { relayed->SetResult(answer.lock()->RawResult()); });
  return relayed;
}

Task<Caster::AnswerPtr> Caster::QueryAsync(Text key, Value data) {
  AnswerPtr answer = Ask(true, key, data);
  co_await answer;
  co_return answer;
}

void Caster::QueryCallback(const Text& key, const Action<AnswerPtr>& callback, const Value& data) {
  AnswerPtr answer = Ask(true, key, data);
  if (!callback) return;
  GeneralAwaiter(answer).AddCallback([answer = std::weak_ptr(answer), callback] {
    if (callback.IsAlive()) callback(answer.lock());
  });
}

}  // namespace Default
}  // namespace Pivra::Impl::Cast
