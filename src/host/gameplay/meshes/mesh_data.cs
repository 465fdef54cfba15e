using Engine;

namespace Lumora.GamePlay {

partial struct PMeshData {
  public PMeshData(Mesh mesh) => this = mesh;
}

}
