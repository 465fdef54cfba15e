using System;
using Engine;
using Lumora.Nimbra.Interaction;

namespace Stickers {
  /// <summary>Gives a finger the sticker that it pulls off the roll. One that moves up or down scrolls the roll.</summary>
  public class Pull : Component, IPointerDownReceiver, IBeginDragReceiver {
    public Meadow meadow;

    ScrollPanelItem _row;

    public void OnPointerDown(PointerEventData data) => _row = data.pointerEnter.GetComponentInParents<ScrollPanelItem>();

    public void OnBeginDrag(PointerEventData data) {
      Vector2 way = data.position - data.pressPosition;
      if (!_row || Math.Abs(way.x) < Math.Abs(way.y)) return;
      SceneObject sticker = meadow.Copy(_row).Owner;
      data.pointerPress = data.pointerDrag = sticker;
      sticker.GetComponent<DragEvent3D>().OnPointerDown(data);
    }
  }
}
