#pragma once

#include <mutex>

#include "host/services/cast/cast.h"

namespace Pivra::Impl::Cast {

using ::Pivra::Cast;

namespace Default {

/// Walks the live list of a key, so that listeners added during a message get it. One that is removed leaves a gap, and no
/// gaps are closed while a message is on its way.
class Caster : public Cast::ICaster, public std::enable_shared_from_this<Caster> {
  REFLECT()
 public:
  using Answer = Cast::Answer;
  using AnswerPtr = Cast::AnswerPtr;
  using IQueryProcessor = Cast::IQueryProcessor;
  template <class... A>
  using Action = Engine::Action<A...>;
  using Enum = Engine::Enum;
  using Text = Engine::Text;
  using Value = Engine::Value;

  void Add(const Text& key, const Action<>& action) override { AddListener(key, {action, {}}); }
  void Add(const Enum& key, const Action<>& action) override { Add(key.Name(), action); }
  void Add(const Text& key, const Action<Value>& action) override { AddListener(key, {{}, action}); }
  void Add(const Enum& key, const Action<Value>& action) override { Add(key.Name(), action); }
  void Remove(const Text& key, const Action<>& action) override { RemoveListener(key, {action, {}}); }
  void Remove(const Enum& key, const Action<>& action) override { Remove(key.Name(), action); }
  void Remove(const Text& key, const Action<Value>& action) override { RemoveListener(key, {{}, action}); }
  void Remove(const Enum& key, const Action<Value>& action) override { Remove(key.Name(), action); }
  void Remove(const Text& key) override;

  bool Send(const Text& key, const Value& data) override;
  bool Send(const Enum& key, const Value& data) override { return Send(key.Name(), data); }

  AnswerPtr Query(const Text& key, const Value& data) override { return Ask(false, key, data); }
  AnswerPtr Query(const Enum& key, const Value& data) override { return Query(key.Name(), data); }
  Engine::Task<AnswerPtr> QueryAsync(Text key, Value data) override;
  Engine::Task<AnswerPtr> QueryAsync(Enum key, Value data) override { return QueryAsync(key.Name(), std::move(data)); }
  void QueryCallback(const Text& key, const Action<AnswerPtr>& callback, const Value& data) override;
  void QueryCallback(const Enum& key, const Action<AnswerPtr>& callback, const Value& data) override {
    QueryCallback(key.Name(), callback, data);
  }

  void AddQueryProcessor(const Text& key, const std::shared_ptr<IQueryProcessor>& processor) override;
  void AddQueryProcessor(const Enum& key, const std::shared_ptr<IQueryProcessor>& processor) override {
    AddQueryProcessor(key.Name(), processor);
  }
  void RemoveQueryProcessor(const Text& key) override;
  void RemoveQueryProcessor(const Enum& key) override { RemoveQueryProcessor(key.Name()); }

  void Purge() override;

 private:
  struct Callback {  // of either kind
    Action<> plain;
    Action<Value> withData;
    friend bool operator==(const Callback&, const Callback&) = default;
  };
  class Listeners;

  void AddListener(const Text& key, const Callback& callback);
  void RemoveListener(const Text& key, const Callback& callback);
  std::shared_ptr<IQueryProcessor> Processor(const Text& key) const;
  AnswerPtr Ask(bool isAsync, const Text& key, const Value& data);

  // Games may cast on any thread. What ends with a listener may come back here.
  using Lock = std::lock_guard<std::recursive_mutex>;
  mutable std::recursive_mutex _mutex;
  // A message holds the list that it walks: the key may be forgotten meanwhile.
  Engine::Dictionary<Text, std::shared_ptr<Listeners>> _evtDict;
  Engine::Dictionary<Text, std::shared_ptr<IQueryProcessor>> _queryDict;
  uint8_t _evtInvokeCount = 0;
};

class CasterFactory : public Cast::ICasterFactory {
  REFLECT()
 public:
  Cast::ICasterPtr CreateInstance() override { return std::make_shared<Caster>(); }
};

}  // namespace Default
}  // namespace Pivra::Impl::Cast
