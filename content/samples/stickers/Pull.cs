using System;
using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Interaction;

namespace Stickers {
  /// <summary>Gives a finger the sticker that it pulls off the roll. One that moves up or down scrolls the roll.</summary>
  public class Pull : Component, IPointerDownReceiver, IBeginDragReceiver {
    public Meadow meadow;

    readonly Dictionary<int, ScrollPanelItem> _rows = new Dictionary<int, ScrollPanelItem>();  // by the fingers that pressed them

    public void OnPointerDown(PointerEventData data) => _rows[data.pointerId] = data.pointerEnter?.GetComponentInParents<ScrollPanelItem>();

    public void OnBeginDrag(PointerEventData data) {
      ScrollPanelItem row = _rows[data.pointerId];
      Vector2 way = data.position - data.pressPosition;
      if (!row || Math.Abs(way.x) < Math.Abs(way.y)) return;
      SceneObject sticker = meadow.Copy(row).Owner;
      sticker.Transform.Position += PlaceOf(data.position) - PlaceOf(data.pressPosition);  // a quick finger is far away already
      data.pointerPress = data.pointerDrag = sticker;
      sticker.GetComponent<DragEvent3D>().OnPointerDown(data);
    }

    static Vector3 PlaceOf(Vector2 finger) => Camera.Main.ScreenToWorld(new Vector3(finger.x, finger.y, 0));
  }
}
