#include "engine/hot/machine/catalog.h"

#include <unordered_map>

namespace Engine::Hot::Threaded {
namespace {

std::unordered_map<Shape, Entry>& Handlers() {
  static auto& handlers = *new std::unordered_map<Shape, Entry>(8192);
  return handlers;
}

}  // namespace

void Catalog::Add(std::span<const Listed> instructions) {
  for (const auto& [shape, handler] : instructions) Handlers().emplace(shape, handler);
}

Entry Catalog::Find(Shape shape) {
  const auto found = Handlers().find(shape);
  return found == Handlers().end() ? nullptr : found->second;
}

}  // namespace Engine::Hot::Threaded
