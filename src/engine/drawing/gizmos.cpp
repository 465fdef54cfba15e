/*
 * Collects coloured lines in one shared list. A line takes the colour that was set last, white at
 * first, and `Take` empties the list but keeps the colour.
 */
#include "engine/drawing/gizmos.h"

#include <utility>

namespace Engine {
namespace {

struct {
  Color color = {1, 1, 1, 1};
  std::vector<Gizmos::Line> lines;
} gizmos;

}  // namespace

void Gizmos::SetColor(const Color& color) { gizmos.color = color; }
void Gizmos::DrawLine(const Vector3& from, const Vector3& to) { gizmos.lines.push_back({from, to, gizmos.color}); }
std::vector<Gizmos::Line> Gizmos::Take() { return std::exchange(gizmos.lines, {}); }

}  // namespace Engine
