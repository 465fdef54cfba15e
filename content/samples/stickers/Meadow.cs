using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Effects;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.Loaders;
using Pivra;

namespace Stickers {
  /// <summary>A sticker that is tapped in the list flies to the next free place of the meadow. When all places are taken, day
  /// turns into night or back, and the meadow is empty again.</summary>
  public class Meadow : Component {
    public ScrollPanel roll;
    public SceneObject places;  // each child is a place, with the stars that it has
    public SceneObject night;

    readonly List<SceneObject> _stuck = new List<SceneObject>();
    bool _hasShownHow;

    protected override void OnStart() {
      EffectManager.Init(Res.GetManager("App"));
      roll.OnItemSelect += item => Stick(item.Owner);
    }
    protected override void OnDestroy() {
      EffectManager.ClearUp();
      LoaderLiveCache.DisposePool(Roll.Pictures);
    }

    /// <summary>Shows where to press as soon as there is something to see.</summary>
    protected override void OnUpdate() {
      if (_hasShownHow) return;
      SceneObject row = roll.Container.Owner.FindChild("ScrollItem1");
      if (!row || !PictureOf(row)) return;
      _hasShownHow = true;
      GuideMask.Ins.Focus(row.Transform.Position.XY, () => Stick(row));
    }

    static Image PictureOf(SceneObject row) => row.GetComponentInChildren<UrlLoader>().Owner.GetComponentInChildren<Image>();

    void Stick(SceneObject row) {
      Image picture = PictureOf(row);
      if (!picture || _stuck.Count == places.ChildCount) return;
      SceneObject place = places.GetChild(_stuck.Count);

      SceneObject sticker = SceneObject.Create("Sticker" + _stuck.Count);
      _stuck.Add(sticker);
      var renderer = sticker.AddComponent<SpriteRenderer>();
      renderer.sprite = picture.Sprite;
      renderer.sortingOrder = 1;
      Vector3 finger = row.Transform.Position;
      sticker.Transform.Position = Camera.Main.ScreenToWorld(new Vector3(finger.x, finger.y, 10));
      CurveMover.Move(sticker, place.Transform.Position, 0.6f, () => Land(sticker, place), 0.5f, EaseKind.OutQuad);
    }

    void Land(SceneObject sticker, SceneObject place) {
      place.GetComponent<EffectHolder>().Play();
      Tweens.ShakeScale(sticker.Transform, 0.4f, new Vector3(0.2f, 0.2f, 0));
      if (place == places.GetChild(places.ChildCount - 1)) InvokeAfter(1, () => SceneTrans.Shrink(TurnPage, transitionTime: 0.8f));
    }

    void TurnPage() {
      foreach (SceneObject sticker in _stuck) sticker.Destroy();
      _stuck.Clear();
      night.SetActive(!night.ActiveSelf);
    }
  }
}
