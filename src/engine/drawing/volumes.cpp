/*
 * Blends the effects of volumes into one set of values for a place. `VolumeProfile::OnLoad` builds
 * effects from stored names and values, enabled volumes enter themselves in a shared list, and
 * `VolumeStack::Update` sets its own effects back to their standards and then lets each volume in
 * reach override them, by rising priority. Parameters are found by reflection and paired by
 * position, which works because both effects are of the same class.
 */
#include "engine/drawing/volumes.h"

#include <fmt/format.h>

#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/core/stored_members.h"
#include "engine/core/types.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

// Never freed, so volumes that are disabled while the program ends still find it. The pointers are
// plain; `OnEnable` and `OnDisable` keep them valid.
std::vector<Volume*>& AllVolumes() {
  static auto& volumes = *new std::vector<Volume*>();
  return volumes;
}

// Whole numbers count as well, so a float parameter may be stored as 1 instead of 1.0.
std::optional<float> NumberIn(const Value& stored) {
  if (stored.Is<float>()) return stored.As<float>();
  if (stored.Is<int32_t>()) return static_cast<float>(stored.As<int32_t>());
  return std::nullopt;
}

/// The numbers of a text such as "1 0.5", or nothing when there aren't `count` of them.
std::vector<float> NumbersIn(const Value& stored, size_t count) {
  std::vector<float> numbers;
  if (!stored.Is<Text>()) return numbers;
  const Text text = stored.As<Text>();
  std::string_view rest = text;
  while (!rest.empty()) {
    const size_t end = std::min(rest.find(' '), rest.size());
    const auto number = Numbers::TryDouble(rest.substr(0, end));
    // An empty piece comes from doubled spaces and is skipped, so "1  0.5" still gives two
    // numbers. A piece that is no number spoils the whole text.
    if (end > 0 && !number) return {};
    if (number) numbers.push_back(static_cast<float>(*number));
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  return numbers.size() == count ? numbers : std::vector<float>();
}

/// How strongly a volume counts at a place.
float StrengthAt(const Volume& volume, const Vector3& place) {
  if (volume.isGlobal) return volume.weight;
  const Ref<Transform> box = volume.GetTransform();
  // The nearest point is sought in the volume's own space, where its box is upright, but the
  // distance is measured in the world, so `blendDistance` doesn't grow with the object's scale.
  const Vector3 nearest = Bounds{{}, {1, 1, 1}}.ClosestPoint(box->ToLocal().TransformPoint(place));
  const float distance = (box->ToWorld().TransformPoint(nearest) - place).Length();
  if (distance > volume.blendDistance) return 0;
  // With weight 0.8 and blend distance 4, a place 1 away gets 0.8 * 0.75 = 0.6. A blend distance
  // of 0 would divide by zero; there only places inside the box get this far.
  return volume.blendDistance > 0 ? volume.weight * (1 - distance / volume.blendDistance) : volume.weight;
}

VolumeEffectPtr Make(const TypeInfo& type) { return type.Create().As<VolumeEffectPtr>(); }

/// With the effect's own class as its type.
Value ValueOf(const VolumeEffect& effect) {
  // `shared_from_this` needs an effect that a `shared_ptr` already owns, and throws otherwise. The
  // cast removes const because the value holds a pointer to a changeable effect.
  return std::static_pointer_cast<VolumeEffect>(const_cast<VolumeEffect&>(effect).shared_from_this());
}

}  // namespace

// Like the other `Read` methods, returns false and leaves the parameter as it was when the stored
// value doesn't fit. `OnLoad` relies on this to report it.
bool FloatParameter::Read(const Value& stored) {
  const auto number = NumberIn(stored);
  if (number) SetValue(*number);
  return number.has_value();
}
bool ClampedIntParameter::Read(const Value& stored) {
  if (!stored.Is<int32_t>()) return false;
  SetValue(stored.As<int32_t>());
  return true;
}
bool BoolParameter::Read(const Value& stored) {
  if (!stored.Is<bool>()) return false;
  SetValue(stored.As<bool>());
  return true;
}
bool ColorParameter::Read(const Value& stored) {
  Color color;
  if (!stored.Is<Text>() || !Color::TryParseHtml(stored.As<Text>(), color)) return false;
  SetValue(color);
  return true;
}
bool Vector2Parameter::Read(const Value& stored) {
  const auto numbers = NumbersIn(stored, 2);
  if (!numbers.empty()) SetValue({numbers[0], numbers[1]});
  return !numbers.empty();
}
bool Vector3Parameter::Read(const Value& stored) {
  const auto numbers = NumbersIn(stored, 3);
  if (!numbers.empty()) SetValue({numbers[0], numbers[1], numbers[2]});
  return !numbers.empty();
}
bool TextureParameter::Read(const Value& stored) {
  if (!stored.Is<std::shared_ptr<Texture>>()) return false;
  SetValue(stored.As<std::shared_ptr<Texture>>());
  return true;
}

const TypeInfo& VolumeEffect::GetType() const { return *ValueOf(*this).Type(); }

// The pointers are the effect's own, so changing a parameter in the result changes the effect.
std::vector<std::pair<Text, std::shared_ptr<VolumeParameter>>> VolumeEffect::Parameters() const {
  std::vector<std::pair<Text, std::shared_ptr<VolumeParameter>>> parameters;
  const Value self = ValueOf(*this);
  for (const StoredMember& member : StoredMembersOf(*self.Type())) {
    if (!TypeOf<VolumeParameter>().Accepts(*member.storage->type)) continue;
    parameters.emplace_back(member.Name(), member.Get(self).As<std::shared_ptr<VolumeParameter>>());
  }
  return parameters;
}

// Takes over only what `other` overrides; the rest keeps its value. Both must be of the same
// class, as parameters are matched by index.
void VolumeEffect::Override(const VolumeEffect& other, float part) {
  const auto mine = Parameters(), theirs = other.Parameters();
  for (size_t i = 0; i < mine.size() && i < theirs.size(); ++i) {
    if (!mine[i].second || !theirs[i].second || !theirs[i].second->overrides) continue;
    mine[i].second->Blend(*theirs[i].second, part);
    mine[i].second->overrides = true;
  }
}

void VolumeProfile::Add(VolumeEffectPtr effect) {
  if (!effect) throw ArgumentNullException("effect");
  _all.push_back(std::move(effect));
}

// Needs the exact class; a derived effect doesn't match. If there are several, the first one added
// is returned.
VolumeEffectPtr VolumeProfile::Get(const TypeInfo& type) const {
  for (const VolumeEffectPtr& effect : _all) {
    if (&effect->GetType() == &type) return effect;
  }
  return nullptr;
}

void VolumeProfile::OnLoad() {
  for (const auto& [name, settings] : _effects) {
    const TypeInfo* type = Types::Find(name);
    if (!type || !TypeOf<VolumeEffect>().Accepts(*type)) {
      Console::Error(fmt::format("{}: there is no effect {}.", Name(), name));
      continue;
    }
    const VolumeEffectPtr effect = Make(*type);
    const auto parameters = effect->Parameters();
    // Sets one parameter by name. An unknown name or a value that doesn't fit is reported and
    // skipped, and only a successful read marks the parameter as overriding.
    auto set = [&](std::string_view key, const Value& value) {
      const auto found = std::ranges::find_if(parameters, [&](const auto& entry) { return entry.first == key; });
      if (found == parameters.end()) Console::Error(fmt::format("{}: {} has no {}.", Name(), name, key));
      else if (!found->second->Read(value)) Console::Error(fmt::format("{}: {} can't be that.", Name(), key));
      else found->second->overrides = true;
    };
    for (const auto& [key, value] : settings) set(key, value);
    // Textures are stored under effect and parameter: for an effect Glow, "Glow.mask" sets `mask`.
    // The dot keeps "GlowMore.mask" out. They come after the other settings, and so win over them.
    for (const auto& [key, texture] : _textures) {
      const std::string_view whole = key;
      if (whole.starts_with(fmt::format("{}.", name))) set(whole.substr(name.Length() + 1), Value(texture));
    }
    _all.push_back(effect);
  }
}

void Volume::OnEnable() { AllVolumes().push_back(this); }
void Volume::OnDisable() { std::erase(AllVolumes(), this); }

VolumeStack& VolumeStack::Current() {
  static auto& stack = *new VolumeStack();
  return stack;
}

VolumeEffectPtr VolumeStack::Find(const TypeInfo& type) {
  const auto [entry, isNew] = _entries.try_emplace(&type);
  if (isNew) {
    // One copy is blended into, the other stays untouched as the standard that `Reset` goes back
    // to. Callers get the same effect each time until the entries are cleared.
    entry->second = {Make(type), Make(type)};
    Reset(entry->second);
  }
  return entry->second.effect;
}

void VolumeStack::Reset(const Entry& entry) {
  const auto parameters = entry.effect->Parameters(), standard = entry.standard->Parameters();
  for (size_t i = 0; i < parameters.size(); ++i) {
    // Blending with a part of 1 takes the standard value entirely.
    parameters[i].second->Blend(*standard[i].second, 1);
    parameters[i].second->overrides = false;
  }
}

void VolumeStack::Update(const Ref<Transform>& place, int32_t layers) {
  // Starting from the standards each time keeps volumes that are no longer in reach from leaving a
  // trace.
  for (const auto& [type, entry] : _entries) Reset(entry);
  // A copy, so that sorting leaves the list in the order of enabling, which decides between equal
  // priorities. Higher priorities come later and blend over the lower ones.
  std::vector<Volume*> volumes = AllVolumes();
  std::ranges::stable_sort(volumes, {}, &Volume::priority);
  for (Volume* volume : volumes) {
    if (volume->IsDestroyed() || !volume->profile || !HasLayer(layers, volume->Owner()->layer)) continue;
    const float strength = std::clamp(StrengthAt(*volume, place->Position()), 0.f, 1.f);
    if (strength <= 0) continue;
    for (const VolumeEffectPtr& effect : volume->profile->Effects()) {
      // `Find` may add an entry for an effect nobody has asked for yet. That is possible here
      // because the loop over `_entries` has already ended.
      if (effect->active) Find(effect->GetType())->Override(*effect, strength);
    }
  }
}

}  // namespace Engine
