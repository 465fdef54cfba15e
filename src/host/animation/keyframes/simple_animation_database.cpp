/*
 * Keeps the loaded animations in one table of groups that lasts as long as the process. `Load`
 * reads JSON and merges the records into a group by `guid`, while `Find` looks them up by `name`.
 * Both first see to it that the built-in library has been tried, so callers needn't load it
 * themselves.
 */
#include "host/animation/keyframes/simple_animation_database.h"

#include "engine/content/built_in.h"
#include "engine/content/data_asset.h"
#include "engine/core/unicode.h"
#include "host/base/json/lm_json.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::SimpleAnim {
namespace {

using Engine::Text;
using Strategy = SimpleAnimationDatabase::LoadStrategy;

constexpr std::string_view kBuiltInGroup = "__incl__";

using Group = std::vector<SimpleAnimationDataPtr>;
Engine::Dictionary<Text, Group>& Groups() {
  // Never deleted, so it can still be used while other static objects are destroyed at exit.
  static auto& groups = *new Engine::Dictionary<Text, Group>();
  return groups;
}

void LoadBuiltInOnce() {
  static bool tried = false;
  // The flag is set before loading because `Load` calls this function again, which would otherwise
  // recurse without end. A failed attempt isn't repeated either.
  if (std::exchange(tried, true)) return;
  if (const auto library = Engine::BuiltIn::Load<Engine::TextAsset>("SimpleAnimation/include")) {
    SimpleAnimationDatabase::Load(library->GetText(), kBuiltInGroup, Strategy::ClearBeforeLoad);
  }
}

SimpleAnimationDataPtr FindIn(const Group& group, const Text& name) {
  const auto found = std::ranges::find(group, name, &SimpleAnimationData::name);
  return found == group.end() ? nullptr : *found;
}

}  // namespace

void SimpleAnimationDatabase::Load(const Text& jsonData, const Text& groupName, LoadStrategy strategy) {
  LoadBuiltInOnce();
  if (groupName.IsEmpty()) throw Engine::ArgumentNullException("groupName");
  const Corla::LMJsonObjectPtr tree = Corla::LMJson::DeserializeSafeMode(jsonData);
  const auto loaded = tree ? tree->AsList<SimpleAnimationDataPtr>() : nullptr;
  if (!loaded) {
    Pivra::Log::Error("无法加载SimpleAnimationData数据列表!");
    return;
  }
  // Touched only after the text has been read, so a bad text doesn't empty the group even with
  // `ClearBeforeLoad`.
  Group& group = Groups()[groupName];
  if (strategy == LoadStrategy::ClearBeforeLoad) group.clear();
  for (const SimpleAnimationDataPtr& data : *loaded) {
    if (!data) continue;  // the mapper has told why
    // This also finds records added earlier in the same loop: of two with one `guid` in the text,
    // `Override` keeps the last.
    const auto same = std::ranges::find(group, data->guid, &SimpleAnimationData::guid);
    if (same == group.end()) group.push_back(data);
    else if (strategy == LoadStrategy::Override) *same = data;
  }
}

void SimpleAnimationDatabase::Load(const Engine::Bytes& bytes, const Text& groupName, LoadStrategy strategy) {
  Load(Engine::Unicode::Decode(Engine::ViewOf(bytes)), groupName, strategy);
}

SimpleAnimationDataPtr SimpleAnimationDatabase::Find(const Text& animationName, const Text& groupName) {
  LoadBuiltInOnce();
  if (!groupName.IsEmpty()) {
    const Group* group = Groups().Find(groupName);
    return group ? FindIn(*group, animationName) : nullptr;
  }
  const Group* builtIn = Groups().Find(kBuiltInGroup);
  if (auto found = builtIn ? FindIn(*builtIn, animationName) : nullptr) return found;
  for (const auto& [name, group] : Groups()) {
    if (auto found = FindIn(group, animationName)) return found;
  }
  return nullptr;
}

void SimpleAnimationDatabase::Clear(const Text& groupName) {
  if (groupName == nullptr) throw Engine::ArgumentNullException("groupName");
  // `LoadBuiltInOnce` doesn't bring the built-in group back if that is removed after its one
  // attempt.
  Groups().Remove(groupName);
}

}  // namespace Lumora::Nimbra::SimpleAnim
