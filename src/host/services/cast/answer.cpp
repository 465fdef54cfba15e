/*
 * Converts query data to JSON and completes answers. Completion stores the result first and then
 * turns `IsDone` true, so a thread that sees the flag can read the result; the waiting callbacks
 * run last.
 */
#include "host/base/json/lm_json.h"
#include "host/services/cast/cast.h"

namespace Pivra {

using namespace Engine;
using Lumora::Corla::LMJson;
using Lumora::Corla::LMJsonObjectPtr;

LMJsonObjectPtr Cast::ToJson(const Value& data) {
  if (data.Is<LMJsonObjectPtr>()) return data.As<LMJsonObjectPtr>();
  return LMJson::Deserialize(LMJson::Serialize(data));
}

void Cast::Answer::SetResult(std::shared_ptr<AnswerResult> data) {
  auto alive = weak_from_this().lock();  // a callback may drop the last reference
  auto callbacks = _complete.Take();
  _rawResult = std::move(data);
  _isDone = true;
  if (!callbacks) return;
  for (const Action<>& callback : *callbacks) callback();
}

}  // namespace Pivra
