using System.Collections;
using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Effects;
using Lumora.Nimbra.Interaction;
using Pivra;

namespace Stickers {
  /// <summary>A sticker that is tapped on the roll flies to the meadow, and one that is pulled off follows the finger. There it can
  /// be moved, or brought back to the roll. The sun leads to the night, which has stickers of its own. All wait there for the next
  /// visit.</summary>
  public class Meadow : Component {
    public ScrollPanel roll;
    public SceneObject sticker;  // a template
    public SceneObject places;   // where stickers land. Each child is a place, with the stars that it has
    public SceneObject sun, night;

    const int Most = 30;

    Save.IRegion _saved;
    List<Spot> _spots;
    int _landed;

    protected override void OnStart() {
      EffectManager.Init(Res.GetManager("App"));
      _saved = Save.Provider.GetRegion("stickers");
      _spots = (List<Spot>)_saved.TListValue<Spot>()["spots"] ?? new List<Spot>();
      ShowPage();
      roll.OnItemSelect += item => Stick(item);
      sun.OnClick(() => SceneTrans.Shrink(TurnPage, transitionTime: 0.8f));
      if (!_saved.Has("spots")) InvokeAfter(0.5f, () => StartRoutine(ShowHow()));
    }
    protected override void OnDestroy() => EffectManager.ClearUp();

    /// <summary>Shows where to press, and again when the screen has been turned.</summary>
    IEnumerator ShowHow() {
      var row = roll.Container.Owner.FindChild("ScrollItem1").GetComponent<ScrollPanelItem>();
      int width = 0;
      while (_spots.Count == 0) {
        if (Screen.Width != width) GuideMask.Ins.Focus(Camera.Main.WorldToScreen(row.Transform.Position).XY, () => Stick(row));
        width = Screen.Width;
        yield return null;
      }
    }

    void Stick(ScrollPanelItem row) {
      Transform goal = places.GetChild(_landed++ % places.ChildCount).Transform;
      Sticker flying = Copy(row);
      flying.spot.x = goal.Position.x;
      flying.spot.y = goal.Position.y;
      flying.Take();
      CurveMover.Move(flying.Owner, goal.Position, 0.6f, () => {
        goal.Owner.GetComponent<EffectHolder>().Play();
        Put(flying);
      }, 0.5f, EaseKind.OutQuad);
    }

    /// <summary>Gives another sticker of that kind, which still lies on the roll.</summary>
    public Sticker Copy(ScrollPanelItem row) {
      if (_spots.Count == Most) Peel(_spots[0]);
      Vector3 place = row.Transform.Position;
      var spot = new Spot { picture = row.DataIndex, isNight = night.ActiveSelf, x = place.x, y = place.y };
      _spots.Add(spot);
      return Show(spot);
    }

    Sticker Show(Spot spot) {
      var shown = sticker.CopyTo(new Vector3(spot.x, spot.y, 0), Quaternion.Identity, Owner).GetComponent<Sticker>();
      shown.meadow = this;
      shown.spot = spot;
      shown.Owner.GetComponent<SpriteRenderer>().sprite = ((Roll)roll.DataSource).pictures[spot.picture];
      return shown;
    }

    /// <summary>Leaves a sticker where it is. On the roll, that takes it back.</summary>
    public void Put(Sticker stuck) {
      Vector3 where = stuck.Transform.Position;
      if (((UiTransform)roll.Transform).ContainsScreenPoint(Camera.Main.WorldToScreen(where).XY, Camera.Main)) {
        Peel(stuck.spot);
      } else {
        stuck.spot.x = where.x;
        stuck.spot.y = where.y;
        Tweens.ShakeScale(stuck.Transform, 0.4f, new Vector3(0.2f, 0.2f, 0));
        Aud.GetChannel("stickers").Play("sounds/stick.wav", Aud.PlayPolicy.Multiple);
      }
      _saved.TListValue<Spot>()["spots"] = _spots;
    }

    void Peel(Spot spot) {
      _spots.Remove(spot);
      foreach (Sticker each in Owner.GetComponentsInChildren<Sticker>())
        if (each.spot == spot) each.Owner.Destroy();
    }

    void TurnPage() {
      night.SetActive(!night.ActiveSelf);
      ShowPage();
    }

    void ShowPage() {
      foreach (Sticker old in Owner.GetComponentsInChildren<Sticker>()) old.Owner.Destroy();
      foreach (Spot spot in _spots)
        if (spot.isNight == night.ActiveSelf) Show(spot);
    }
  }
}
