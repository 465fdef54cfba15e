using Engine;

namespace Lumora.GamePlay {

partial struct Rectangle {
  /// <summary>100 by 100 units at this place.</summary>
  public Rectangle(Vector2 position) => this = At(position);
  public Rectangle(UiTransform node) => this = node;
}

}
