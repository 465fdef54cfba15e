/*
 * Joins, removes and compares delegates without knowing their signature; the caller passes
 * `chainOf`, which builds a chain of the right type. Add and Remove work on a flat copy of the
 * parts and then put a new target in place, so other delegates that share the old chain keep it.
 */
#include "engine/core/delegate.h"

namespace Engine {
namespace {

DelegateBase::List SinglesOf(const DelegateBase& delegate) {
  const auto parts = delegate.Parts();
  if (parts.empty() && delegate) return {delegate};
  return {parts.begin(), parts.end()};
}

}  // namespace

bool DelegateTarget::Equals(const DelegateTarget& other) const {
  const auto parts = Parts();
  return this == &other || (!parts.empty() && std::ranges::equal(parts, other.Parts(), &DelegateBase::Equals));
}
const void* DelegateTarget::Identity() const {
  const auto parts = Parts();
  return parts.empty() ? this : parts.back().Identity();
}
std::span<const DelegateBase> DelegateTarget::Parts() const { return {}; }

bool DelegateBase::Equals(const DelegateBase& other) const {
  return _target == other._target || (_target && other._target && _target->Equals(*other._target));
}

void DelegateBase::Add(const DelegateBase& other, MakeChain* chainOf) {
  List all = SinglesOf(*this);
  const List added = SinglesOf(other);
  if (all.empty()) {
    *this = other;
  } else if (!added.empty()) {
    all.insert(all.end(), added.begin(), added.end());
    _target = chainOf(std::move(all));
  }
}

void DelegateBase::Remove(const DelegateBase& other, MakeChain* chainOf) {
  if (Equals(other)) return _target.reset();
  List all = SinglesOf(*this);
  const auto found = std::find_if(all.rbegin(), all.rend(), [&](const auto& each) { return each.Equals(other); });
  if (found == all.rend()) return;
  // A reverse iterator's base lies one past its element, so the next one's base is the element
  // itself.
  all.erase(std::next(found).base());
  // A single survivor sheds the chain, so it equals the plain delegate again.
  _target = all.size() == 1 ? all[0]._target : chainOf(std::move(all));
}

}  // namespace Engine
