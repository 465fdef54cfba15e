#pragma once

#include "engine/core/enum.h"
#include "engine/core/event.h"
#include "host/base/json/lm_json_object.h"
#include "host/services/awaitable.h"

namespace Pivra {

/// Named message buses, the *casters*, over which the host and hot code talk. A message goes to everybody who listens
/// for its key, a query to the one who answers it.
///
///     auto caster = Cast::Get("shop");
///     caster->Add("opened", {this, &Panel::OnOpened});
///     caster->Send("opened", shelf);                        // inside the call; listeners get `shelf` itself
///
///     caster->AddQueryProcessor("price", prices);
///     auto answer = caster->Query("price", item);           // the processor gets `item` as JSON
///     if (answer->Success()) Show(answer->Result()->AsInt());
///
/// A member of an enumeration stands for its name: `Send(MessageNames::Back)` is `Send("Back")`. Use it on the main
/// thread only. An `Answer` may be completed on any.
class Cast {
  REFLECT()
 public:
  static inline const Engine::Text DEFAULT_CASTER_NAME = "__Default__";

  class AnswerResult;
  class Answer;
  using AnswerPtr = std::shared_ptr<Answer>;
  class IQueryProcessor;
  class ICaster;
  using ICasterPtr = std::shared_ptr<ICaster>;
  class ICasterFactory;

  static void SetInstance(std::shared_ptr<ICasterFactory> casterFactory);

  PROPERTY static ICasterPtr Default();
  static ICasterPtr Get(const Engine::Text& name, bool autoCreate = true);
  /// Removes a caster together with its listeners.
  static void Kill(const Engine::Text& name);
  static void Kill(const ICasterPtr& caster);  ///< Removes a caster with all its names.

  // These do nothing when there is no such caster.
  static void TryAdd(const Engine::Text& casterName, const Engine::Text& key, const Engine::Action<>& listener);
  static void TryAdd(const Engine::Text& casterName, const Engine::Enum& key, const Engine::Action<>& listener);
  static void TryAdd(const Engine::Text& casterName, const Engine::Text& key,
                     const Engine::Action<Engine::Value>& listener);
  static void TryAdd(const Engine::Text& casterName, const Engine::Enum& key,
                     const Engine::Action<Engine::Value>& listener);
  static void TryRemove(const Engine::Text& casterName, const Engine::Text& key, const Engine::Action<>& listener);
  static void TryRemove(const Engine::Text& casterName, const Engine::Enum& key, const Engine::Action<>& listener);
  static void TryRemove(const Engine::Text& casterName, const Engine::Text& key,
                        const Engine::Action<Engine::Value>& listener);
  static void TryRemove(const Engine::Text& casterName, const Engine::Enum& key,
                        const Engine::Action<Engine::Value>& listener);
  static void TryRemove(const Engine::Text& casterName, const Engine::Text& key);
  static bool TrySend(const Engine::Text& casterName, const Engine::Text& key, const Engine::Value& data = nullptr);
  static bool TrySend(const Engine::Text& casterName, const Engine::Enum& key, const Engine::Value& data = nullptr);

  HIDDEN static Lumora::Corla::LMJsonObjectPtr ToJson(const Engine::Value& data);  ///< How data travels in queries.
};

class Cast::AnswerResult {
  REFLECT()
 public:
  /// Makes an answer. `data` is converted to an `LMJsonObject`, unless it is one.
  AnswerResult(bool success, const Engine::Value& data, Engine::ErrorPtr exp = nullptr)
      : _success(success), _data(ToJson(data)), _exception(std::move(exp)) {}

  PROPERTY bool Success() const { return _success; }
  PROPERTY const Lumora::Corla::LMJsonObjectPtr& Data() const { return _data; }
  PROPERTY const Engine::ErrorPtr& Exception() const { return _exception; }

 private:
  bool _success;
  Lumora::Corla::LMJsonObjectPtr _data;
  Engine::ErrorPtr _exception;
};

/// The answer to a query, which may come later.
class Cast::Answer : public IYieldableAndAwaitable, public std::enable_shared_from_this<Answer> {
  REFLECT()
 public:
  Answer() = default;  ///< Makes an answer without a result. `SetResult` completes it.
  explicit Answer(std::shared_ptr<AnswerResult> result) : _rawResult(std::move(result)), _isDone(true) {}

  void SetResult(std::shared_ptr<AnswerResult> data);

  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  bool IsDone() const override { return _isDone; }

  // Until it is done: false and none.
  PROPERTY bool Success() const { return _isDone && _rawResult && _rawResult->Success(); }
  PROPERTY Lumora::Corla::LMJsonObjectPtr Result() const {
    return _isDone && _rawResult ? _rawResult->Data() : nullptr;
  }
  PROPERTY Engine::ErrorPtr Exception() const { return _isDone && _rawResult ? _rawResult->Exception() : nullptr; }
  PROPERTY std::shared_ptr<AnswerResult> RawResult() const { return _isDone ? _rawResult : nullptr; }

 private:
  std::shared_ptr<AnswerResult> _rawResult;
  std::atomic<bool> _isDone = false;  // after the result, which other threads may read from then on
  Engine::Event<> _complete;
};

class Cast::IQueryProcessor {
  REFLECT()
 public:
  virtual ~IQueryProcessor() = default;
  /// Whether the answer may come later. If so, `QueryAsync` and `QueryCallback` use this processor, otherwise `Query`
  /// does.
  PROPERTY virtual bool IsAsync() const = 0;
  virtual AnswerPtr Process(const Lumora::Corla::LMJsonObjectPtr& data) = 0;
};

class Cast::ICaster {
  REFLECT()
 public:
  virtual ~ICaster() = default;

  /// Adds a listener for a key, unless an equal one is there already. A listener that is added while a message is sent
  /// gets that message, too.
  virtual void Add(const Engine::Text& key, const Engine::Action<>& action) = 0;
  virtual void Add(const Engine::Enum& key, const Engine::Action<>& action) = 0;
  virtual void Add(const Engine::Text& key, const Engine::Action<Engine::Value>& action) = 0;
  virtual void Add(const Engine::Enum& key, const Engine::Action<Engine::Value>& action) = 0;
  virtual void Remove(const Engine::Text& key, const Engine::Action<>& action) = 0;
  virtual void Remove(const Engine::Enum& key, const Engine::Action<>& action) = 0;
  virtual void Remove(const Engine::Text& key, const Engine::Action<Engine::Value>& action) = 0;
  virtual void Remove(const Engine::Enum& key, const Engine::Action<Engine::Value>& action) = 0;
  /// Removes all listeners of a key. A message that is being sent to them reaches no further ones.
  virtual void Remove(const Engine::Text& key) = 0;

  /// Sends a message to all listeners of a key. When one throws, the error is logged and the next one is called.
  /// Returns whether the key has a listener afterwards.
  virtual bool Send(const Engine::Text& key, const Engine::Value& data = nullptr) = 0;
  virtual bool Send(const Engine::Enum& key, const Engine::Value& data = nullptr) = 0;

  // A failed answer carries the error, which is logged; without a processor there is none.
  virtual AnswerPtr Query(const Engine::Text& key, const Engine::Value& data = nullptr) = 0;
  virtual AnswerPtr Query(const Engine::Enum& key, const Engine::Value& data = nullptr) = 0;
  virtual Engine::Task<AnswerPtr> QueryAsync(Engine::Text key, Engine::Value data = nullptr) = 0;
  virtual Engine::Task<AnswerPtr> QueryAsync(Engine::Enum key, Engine::Value data = nullptr) = 0;
  virtual void QueryCallback(const Engine::Text& key, const Engine::Action<AnswerPtr>& callback,
                             const Engine::Value& data = nullptr) = 0;
  virtual void QueryCallback(const Engine::Enum& key, const Engine::Action<AnswerPtr>& callback,
                             const Engine::Value& data = nullptr) = 0;

  /// Sets the processor that answers the queries for a key. Throws `InvalidOperationException` when the key has one
  /// already.
  virtual void AddQueryProcessor(const Engine::Text& key, const std::shared_ptr<IQueryProcessor>& processor) = 0;
  virtual void AddQueryProcessor(const Engine::Enum& key, const std::shared_ptr<IQueryProcessor>& processor) = 0;
  virtual void RemoveQueryProcessor(const Engine::Text& key) = 0;
  virtual void RemoveQueryProcessor(const Engine::Enum& key) = 0;

  virtual void Purge() = 0;  ///< Removes all listeners and processors.
};

class Cast::ICasterFactory {
  REFLECT()
 public:
  virtual ~ICasterFactory() = default;
  virtual ICasterPtr CreateInstance() = 0;
};

}  // namespace Pivra
