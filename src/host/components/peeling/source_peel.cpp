/*
 * Loads a mesh as separate triangles and lets balls cut them away. Read copies out the corners and
 * sets the marks in m_TrianglesDivision to 0. Cull finds the touched triangles, takes them out of
 * the list, divides those without a positive mark, and sorts the parts into cut and left. Parts
 * that are left go back to the end of the list. The marks run parallel to the triangles, so
 * whatever moves a triangle must move its mark as well.
 */
#include "host/components/peeling/source_peel.h"

#include "host/components/peeling/triangle.h"

namespace App::Main::TinyModule::Peel {

using namespace Engine;
using namespace Internal;

namespace {

using VertexData = PeelMesh::VertexData;
using TriangleData = PeelMesh::TriangleData;

Triangle PlacesOf(const TriangleData& t) { return {t.Vertex0.Position, t.Vertex1.Position, t.Vertex2.Position}; }

/// Whether a triangle may be closer to a point than `reach`. This is quick, and spares most triangles the exact test.
bool IsNear(const Triangle& triangle, const Vector3& point, float reach) {
  // A triangle is ruled out only if all its corners lie beyond the same side of a cube around the
  // point. Some that the ball misses still pass, and are left to CrossSphere.
  const Vector3 a = triangle.Point0 - point, b = triangle.Point1 - point, c = triangle.Point2 - point;
  for (float Vector3::* axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
    if (a.*axis > reach && b.*axis > reach && c.*axis > reach) return false;
    if (a.*axis < -reach && b.*axis < -reach && c.*axis < -reach) return false;
  }
  return true;
}

/// Which triangles the ball touches or, with `focusContain`, encloses.
NativeArray<bool> Intersect(std::span<const TriangleData> triangles, const Vector3& center, float radius,
                            bool focusContain) {
  const auto count = static_cast<int32_t>(triangles.size());
  NativeArray<bool> results(count, Allocator::Temporary, NativeContents::Uninitialized);
  // The sign is dropped because the exact test squares the radius. A radius of 0.2 gives a reach
  // of 0.2012.
  const float reach = std::fabs(radius) * 1.001f + 0.001f;  // with room for rounding
  RunEach(count, kQuickCalls, [=, to = results.Data()](int32_t index) {
    const Triangle triangle = PlacesOf(triangles[static_cast<size_t>(index)]);
    // The array starts uninitialized, so the early return needs this.
    to[index] = false;
    if (!IsNear(triangle, center, reach)) return;
    const Triangle::CrossSphereInfo info = triangle.CrossSphere(center, radius);
    to[index] = focusContain ? info.IsAllContain() : info.IsCross();
  });
  return results;
}

/// The next triangle that was hit, or else the end.
int32_t NextHit(const NativeArray<bool>& isHit, int32_t from, int32_t end) {
  // Works on bytes, as a bool that is true is stored as the byte 1.
  const void* found = from < end ? std::memchr(isHit.Data() + from, true, static_cast<size_t>(end - from)) : nullptr;
  return found ? static_cast<int32_t>(static_cast<const bool*>(found) - isHit.Data()) : end;
}

// Positions, normals and texture coordinates are cut in the same order, so part i and its corners
// match in all three. The new normals are plain means here; Divide gives them unit length after
// the last level.
void DivideOnce(const TriangleData& whole, TriangleData* parts) {
  Triangle places[4], normals[4];
  Triangle2D texcoords[4];
  const auto& [a, b, c] = whole;
  PlacesOf(whole).SubDivision(places[0], places[1], places[2], places[3]);
  Triangle{a.Normal, b.Normal, c.Normal}.SubDivision(normals[0], normals[1], normals[2], normals[3]);
  Triangle2D{a.Texcoord0, b.Texcoord0, c.Texcoord0}.SubDivision(texcoords[0], texcoords[1], texcoords[2], texcoords[3]);
  for (int i = 0; i < 4; ++i) {
    parts[i] = {{places[i].Point0, normals[i].Point0, texcoords[i].Point0},
                {places[i].Point1, normals[i].Point1, texcoords[i].Point1},
                {places[i].Point2, normals[i].Point2, texcoords[i].Point2}};
  }
}

/// Fills `parts`, which has room for four triangles after one level, for sixteen after two, and so on.
void Divide(const TriangleData& whole, int32_t levels, std::span<TriangleData> parts) {
  parts[0] = whole;
  // Part i goes to places 4i to 4i + 3: with 4 parts, part 3 fills 12 to 15 first. Part 0 is
  // written over itself, hence the copy that is passed on.
  for (size_t count = 1; levels > 0; --levels, count *= 4) {
    // From the last one on, so that none is overwritten before it was divided.
    for (size_t i = count; i-- > 0;) DivideOnce(TriangleData(parts[i]), &parts[4 * i]);
  }
  for (TriangleData& part : parts) {
    for (VertexData* vertex : {&part.Vertex0, &part.Vertex1, &part.Vertex2})
      vertex->Normal = vertex->Normal.Normalized();
  }
}

}  // namespace

void SourcePeel::Read(Mesh& mesh) {
  const Array<int32_t> indices = mesh.GetIndices(0);
  const Array<Vector3> positions = mesh.Vertices(), normals = mesh.Normals();
  const Array<Vector2> texcoords = mesh.Uv();
  // These checks come before the first change, so a mesh that fails them leaves the old triangles
  // in place.
  if (mesh.GetSubMesh(0).topology != MeshTopology::Triangles || indices.Length() % 3 != 0)
    throw ArgumentException("The mesh isn't made of triangles.", "mesh");
  for (int32_t index : indices) {
    if (index < 0 || static_cast<size_t>(index) >= positions.Length()) throw IndexOutOfRangeException();
  }

  const auto count = static_cast<int32_t>(indices.Length());
  Reserve(count, true);
  NativeArrayExtension::Expand(m_TrianglesDivision, count / 3, Allocator::Lasting, NativeContents::Uninitialized, true);
  m_TrianglesDivision.Clear();
  m_VertexCount = count;
  const bool hasNormals = normals.Length() > 0, hasTexcoords = texcoords.Length() > 0;
  // A shared vertex is copied for each use: a square with 4 vertices and 6 indices becomes 6
  // vertices.
  RunEach(count, kQuickCalls, [&, to = m_VertexDatas.Data()](int32_t i) {
    const auto from = static_cast<size_t>(indices.Data()[i]);
    to[i] = {positions.Data()[from], hasNormals ? normals.Data()[from] : Vector3(),
             hasTexcoords ? texcoords.Data()[from] : Vector2()};
  });
}

void SourcePeel::Cull(const Vector3& center, float radius, int32_t division, Array<VertexData>& resultVertexDatas) {
  const std::span<TriangleData> triangles = Triangles();
  const NativeArray<bool> isHit = Intersect(triangles, center, radius, false);
  int32_t* const marks = m_TrianglesDivision.Data();

  const int32_t count = isHit.Length();
  int64_t dividedCount = 0;
  for (int32_t i = NextHit(isHit, 0, count); i < count; i = NextHit(isHit, i + 1, count)) dividedCount += marks[i] <= 0;
  constexpr int32_t kTooManyLevels = 13;  // for a single triangle
  // 13 levels mean 4^13 parts, which is past kMostVertices. So the clamp keeps the shift in range,
  // yet one triangle to divide is still enough to make the check below throw.
  const int32_t levels = std::clamp(division, 0, kTooManyLevels);
  const int64_t partCount = int64_t{1} << (2 * levels);
  // Counts as if every part stayed: 1000 triangles, 10 of them divided at 2 levels, give (1000 +
  // 10 * 15) * 3 = 3450 vertices. Nothing has changed yet when this throws, and it keeps the
  // number of parts within 32 bits.
  if ((static_cast<int64_t>(triangles.size()) + dividedCount * (partCount - 1)) * 3 > kMostVertices)
    throw ArgumentOutOfRangeException("division");

  std::vector<TriangleData> whole, divided;
  int32_t last = count;
  // The last one takes the place of each that leaves, and is looked at there.
  for (int32_t i = NextHit(isHit, 0, last); i < last; i = NextHit(isHit, i, last)) {
    (marks[i] > 0 ? whole : divided).push_back(triangles[static_cast<size_t>(i)]);
    // Triangle, mark and hit flag move together. If 1 and 4 of five are hit, 4 moves to place 1,
    // is found there and swapped with 3, which leaves 0, 3, 2.
    --last;
    PointerHelper::SwapElement(triangles.data(), i, last);
    PointerHelper::SwapElement(marks, i, last);
    PointerHelper::SwapElement(isHit.Data(), i, last);
  }
  m_VertexCount = 3 * last;

  const NativeArray<TriangleData> parts(
      static_cast<int32_t>(dividedCount * partCount), Allocator::Temporary, NativeContents::Uninitialized);
  RunEach(static_cast<int32_t>(dividedCount), static_cast<int32_t>(1 + 512 / partCount), [&](int32_t i) {
    const auto size = static_cast<size_t>(partCount), place = static_cast<size_t>(i);
    Divide(divided[place], levels, parts.Span().subspan(place * size, size));
  });
  // Parts must have all three corners inside the ball, while the first test asked only for a
  // touch.
  const NativeArray<bool> isInside = Intersect(parts.Span(), center, radius, true);
  std::vector<TriangleData> cut, left;
  for (int32_t i = 0; i < parts.Length(); ++i) (isInside.Data()[i] ? cut : left).push_back(parts.Data()[i]);
  // Triangles with a positive mark go even where they reach out of the ball.
  cut.insert(cut.end(), whole.begin(), whole.end());
  resultVertexDatas = Array<VertexData>(VerticesOf(cut));

  if (left.empty()) return;
  Add(left);
  NativeArrayExtension::Expand(
      m_TrianglesDivision, m_VertexCount / 3, Allocator::Lasting, NativeContents::Uninitialized);
  // The parts were added from place `last` on, where the marks of departed triangles still stand.
  std::ranges::fill(m_TrianglesDivision.Slice(last, static_cast<int32_t>(left.size())), division);
}

void SourcePeel::Dispose() {
  Free();
  NativeArrayExtension::Release(m_TrianglesDivision);
}

}  // namespace App::Main::TinyModule::Peel
