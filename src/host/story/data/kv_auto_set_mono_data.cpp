/*
 * Keeps named values of many types and reads or writes them without the caller knowing the type.
 * `kKinds` has a row for each supported kind, with functions that reach the matching member of
 * `KvObjectDataTwo`, and a record picks its row by its own `kind`. `KvAutoSetMonoData` first looks
 * for a name in its list of names and then for the first record with that key. Names and records
 * are separate lists, so whatever removes from one must also remove from the other.
 */
#include "host/story/data/kv_auto_set_mono_data.h"

#include <algorithm>

#include "engine/core/console.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using Kind = KvAutoSetMonoDataEnum;

namespace {

struct KindInfo {
  Kind kind;
  const char* type;
  Value (*get)(const KvObjectDataTwo&);
  void (*set)(KvObjectDataTwo&, const Value&);
};

// Has no body, since it is used only inside `decltype`: it names the box type that a member's
// shared pointer points to.
template <class Box>
Box BoxOf(std::shared_ptr<Box> KvObjectDataTwo::*);

// The member is a template argument and not a captured value. That lets the lambdas become plain
// function pointers, which the constant table needs.
template <auto member>
constexpr KindInfo InfoOf(Kind kind, const char* type) {
  using Box = decltype(BoxOf(member));
  return {kind, type,
          [](const KvObjectDataTwo& data) {
            const auto& box = data.*member;
            // A record whose box hasn't been made yet reads as the empty value of its type, such
            // as 0 for a number.
            return Value(box ? box->Value : decltype(box->Value)());
          },
          [](KvObjectDataTwo& data, const Value& value) {
            auto taken = value.As<decltype(Box::Value)>();  // throws before anything changes
            if (!(data.*member)) data.*member = std::make_shared<Box>();
            (data.*member)->Value = std::move(taken);
          }};
}

using Two = KvObjectDataTwo;
// A kind without a row here reads as none and ignores what is written to it, so a new kind needs a
// row as well as a member.
constexpr KindInfo kKinds[] = {
    InfoOf<&Two::kvGameObject>(Kind::GameObject, "GameObject"),
    InfoOf<&Two::kvInt>(Kind::Int, "int"),
    InfoOf<&Two::kvFloat>(Kind::Float, "float"),
    InfoOf<&Two::kvString>(Kind::String, "string"),
    InfoOf<&Two::kvTransform>(Kind::Transform, "Transform"),
    InfoOf<&Two::kvRectTransform>(Kind::RectTransform, "RectTransform"),
    InfoOf<&Two::kvBool>(Kind::Bool, "bool"),
    InfoOf<&Two::kvTexture>(Kind::Texture, "Texture"),
    InfoOf<&Two::kvTexture2D>(Kind::Texture2D, "Texture2D"),
    InfoOf<&Two::kvMaterial>(Kind::Material, "Material"),
    InfoOf<&Two::kvSprite>(Kind::Sprite, "Sprite"),
    InfoOf<&Two::kvImage>(Kind::Image, "Image"),
    InfoOf<&Two::kvColor>(Kind::Color, "Color"),
    InfoOf<&Two::kvAnimator>(Kind::Animator, "Animator"),
    InfoOf<&Two::kvAudioClip>(Kind::AudioClip, "AudioClip"),
    InfoOf<&Two::kvCamera>(Kind::Camera, "Camera"),
    InfoOf<&Two::kvCanvas>(Kind::Canvas, "Canvas"),
    InfoOf<&Two::kvMeshRenderer>(Kind::MeshRenderer, "MeshRenderer"),
    InfoOf<&Two::kvSkinnedMeshRenderer>(Kind::SkinnedMeshRenderer, "SkinnedMeshRenderer"),
    InfoOf<&Two::kvShader>(Kind::Shader, "Shader"),
    InfoOf<&Two::kvVector3>(Kind::Vector3, "Vector3"),
};

const KindInfo* Find(Kind kind) {
  const auto* found = std::ranges::find(kKinds, kind, &KindInfo::kind);
  return found == std::end(kKinds) ? nullptr : found;
}

// A missing list of names counts as one that doesn't have the name.
bool Has(const KvAutoSetMonoData::Names& names, const Text& name) {
  return names && std::ranges::find(*names, name) != names->end();
}

/// The first record of that name, or none.
template <class Records, class Key>
auto First(const Records& records, Key key, const Text& name) {
  // Empty places in the list are skipped, but the list itself must exist.
  const auto found = std::ranges::find_if(*records, [&](const auto& each) { return each && (*each).*key == name; });
  return found == records->end() ? nullptr : *found;
}

}  // namespace

Value KvObjectDataTwo::Value() const {
  const KindInfo* info = Find(kind);
  return info ? info->get(*this) : nullptr;
}
void KvObjectDataTwo::SetValue(const Engine::Value& value) {
  if (const KindInfo* info = Find(kind)) info->set(*this, value);
}
Text KvObjectDataTwo::GetValueType() const {
  const KindInfo* info = Find(kind);
  // A kind without a row gives this fixed text, so the result is never null.
  return info ? info->type : "类型不存在";
}

AutoListData::AutoListData(Text name, Kind kind) : ListName(std::move(name)), KvAutoDataType(kind) {
  // A new list starts with one record of its kind, and not empty.
  KvObjectDataList->push_back(std::make_shared<KvObjectDataTwo>(kind));
}
void AutoListData::ResetDataType(Kind kind) {
  // Setting the same kind again keeps the records. Any other kind replaces them all with a single
  // fresh one, so their values are lost.
  if (KvAutoDataType == kind) return;
  KvAutoDataType = kind;
  KvObjectDataList->assign({std::make_shared<KvObjectDataTwo>(kind)});
}

std::shared_ptr<KvObjectData> KvAutoSetMonoData::Find(const Text& name, std::string_view complaint) const {
  // Only a name that isn't listed is logged. A listed name without a record gives null silently.
  // The complaint comes from the caller, so the log tells a failed read from a failed write.
  if (Has(LabelName, name)) return First(LabelAllGameObjects, &KvObjectData::Key, name);
  Console::Error(Text(fmt::format("{}{}", name, complaint)));
  return nullptr;
}
Value KvAutoSetMonoData::GetValue(const Text& name) const {
  const auto found = Find(name, "：得不到对应的物体");
  return found ? found->Value() : nullptr;
}
void KvAutoSetMonoData::SetValue(const Text& name, const Value& value) {
  if (const auto found = Find(name, "：写入的时候,得不到对应的物体")) found->SetValue(value);
}

// Gives null for an unknown name, which is logged, and for a listed name without a record, which
// isn't. Otherwise the vector is a new one in the order of the records, and adding to it or
// removing from it doesn't change them.
std::shared_ptr<std::vector<Value>> KvAutoSetMonoData::GetListValue(const Text& name) const {
  if (!Has(LabelNameList, name)) {
    Console::Error(Text(fmt::format("{}：得不到对应的集合", name)));
    return nullptr;
  }
  const auto list = First(LabellAllGameObjectSList, &AutoListData::ListName, name);
  if (!list) return nullptr;
  auto values = std::make_shared<std::vector<Value>>();
  for (const auto& each : *list->KvObjectDataList) values->push_back(each->Value());
  return values;
}

void KvAutoSetMonoData::DeleValue(const Text& name) {
  if (!Has(LabelName, name)) return;
  // The check above ensures that there is a name to erase. Only the first one goes: if the same
  // name is listed twice, the second stays and is found from then on.
  LabelName->erase(std::ranges::find(*LabelName, name));
  if (const auto found = First(LabelAllGameObjects, &KvObjectData::Key, name)) {
    // Searches for the very pointer that `First` returned, so the erased record is the one that a
    // read would have given.
    LabelAllGameObjects->erase(std::ranges::find(*LabelAllGameObjects, found));
  }
}
void KvAutoSetMonoData::ClearnAllGameObjects() {
  LabelName->clear();
  LabelAllGameObjects->clear();
}

void KvAutoSetMonoData::OnDestroy() {
  // Taken out of the field before the call, so the action can't run a second time, even if it
  // leads back here. It is skipped when its target is gone.
  const Action<> end = std::exchange(DestoryAc, nullptr);
  if (end && end.IsAlive()) end();
}

}  // namespace Lumora::Nimbra::StoryPlus
