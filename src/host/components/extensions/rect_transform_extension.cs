using Engine;

namespace App.Main {

/// <summary>Sets single numbers of a widget's rectangle.</summary>
public static class RectTransformExtension {
  /// <summary>Takes over the place, the size and the scale of another rectangle.</summary>
  public static void CopyFrom(this UiTransform rectTransform, UiTransform other) {
    rectTransform.Pivot = other.Pivot;  // first: with another pivot, the offsets would move it
    rectTransform.AnchoredPosition = other.AnchoredPosition;
    rectTransform.AnchoredPosition3D = other.AnchoredPosition3D;
    rectTransform.AnchorMax = other.AnchorMax;
    rectTransform.AnchorMin = other.AnchorMin;
    rectTransform.OffsetMax = other.OffsetMax;
    rectTransform.OffsetMin = other.OffsetMin;
    rectTransform.LocalScale = other.LocalScale;
    rectTransform.SizeDelta = other.SizeDelta;
  }

  public static void SetAnchoredX(this UiTransform rectTransform, float x) => rectTransform.AnchorPosX(x);
  public static void SetAnchoredY(this UiTransform rectTransform, float y) => rectTransform.AnchorPosY(y);
  public static void SetWidth(this UiTransform rectTransform, float x) => rectTransform.SetSizeWidth(x);
  public static void SetHeight(this UiTransform rectTransform, float y) => rectTransform.SetSizeHeight(y);

  // The same for chains.
  public static UiTransform AnchorPosX(this UiTransform selfRectTrans, float anchorPosX) {
    selfRectTrans.AnchoredPosition = new Vector2(anchorPosX, selfRectTrans.AnchoredPosition.y);
    return selfRectTrans;
  }
  public static UiTransform AnchorPosY(this UiTransform selfRectTrans, float anchorPosY) {
    selfRectTrans.AnchoredPosition = new Vector2(selfRectTrans.AnchoredPosition.x, anchorPosY);
    return selfRectTrans;
  }
  public static UiTransform SetSizeWidth(this UiTransform selfRectTrans, float sizeWidth) {
    selfRectTrans.SizeDelta = new Vector2(sizeWidth, selfRectTrans.SizeDelta.y);
    return selfRectTrans;
  }
  public static UiTransform SetSizeHeight(this UiTransform selfRectTrans, float sizeHeight) {
    selfRectTrans.SizeDelta = new Vector2(selfRectTrans.SizeDelta.x, sizeHeight);
    return selfRectTrans;
  }

  /// <summary>The middle of this rectangle and all below it, as seen from <c>rootTrans</c>.</summary>
  public static Vector2 GetPosInRootTrans(this UiTransform selfRectTransform, Transform rootTrans) =>
      selfRectTransform.BoundsWithChildren(rootTrans).center.XY;
  /// <summary>The size of this rectangle with all below it, in its own units.</summary>
  public static Vector2 GetWorldSize(this UiTransform selfRectTrans) =>
      selfRectTrans.BoundsWithChildren(selfRectTrans).size.XY;
}

}
