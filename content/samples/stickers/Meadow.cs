using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Effects;
using Lumora.Nimbra.Interaction;
using Pivra;

namespace Stickers {
  /// <summary>A sticker that is tapped on the roll flies to the meadow. There it can be moved, or brought back to the roll. The sun
  /// leads to the night, which has stickers of its own. All wait there for the next visit.</summary>
  public class Meadow : Component {
    public ScrollPanel roll;
    public SceneObject sticker;  // a template
    public SceneObject places;   // where stickers land. Each child is a place, with the stars that it has
    public SceneObject sun, night;

    const int Most = 30;

    Save.IRegion _saved;
    List<Place> _taken;
    int _landed;

    protected override void OnStart() {
      EffectManager.Init(Res.GetManager("App"));
      _saved = Save.Provider.GetRegion("stickers");
      _taken = (List<Place>)_saved.TListValue<Place>()["taken"] ?? new List<Place>();
      ShowPage();
      roll.OnItemSelect += item => Stick(item);
      sun.OnClick(() => SceneTrans.Shrink(TurnPage, transitionTime: 0.8f));
      if (!_saved.Has("taken")) InvokeAfter(0.5f, ShowHow);
    }
    protected override void OnDestroy() => EffectManager.ClearUp();

    void ShowHow() {
      SceneObject row = roll.Container.Owner.FindChild("ScrollItem1");
      GuideMask.Ins.Focus(row.Transform.Position.XY, () => Stick(row.GetComponent<ScrollPanelItem>()));
    }

    void Stick(ScrollPanelItem row) {
      if (_taken.Count == Most) return;
      Vector3 finger = row.Transform.Position;
      Vector3 begin = Camera.Main.ScreenToWorld(new Vector3(finger.x, finger.y, 10));
      Sticker flying = Show(new Place { picture = row.DataIndex, isNight = night.ActiveSelf, x = begin.x, y = begin.y });
      _taken.Add(flying.place);
      flying.Take();
      SceneObject goal = places.GetChild(_landed++ % places.ChildCount);
      CurveMover.Move(flying.Owner, goal.Transform.Position, 0.6f, () => {
        goal.GetComponent<EffectHolder>().Play();
        Put(flying);
      }, 0.5f, EaseKind.OutQuad);
    }

    Sticker Show(Place place) {
      var shown = sticker.CopyTo(new Vector3(place.x, place.y, 0), Quaternion.Identity, Owner).GetComponent<Sticker>();
      shown.meadow = this;
      shown.place = place;
      shown.Owner.GetComponent<SpriteRenderer>().sprite = ((Roll)roll.DataSource).pictures[place.picture];
      return shown;
    }

    /// <summary>Leaves a sticker where it is. On the roll, that takes it back.</summary>
    public void Put(Sticker stuck) {
      Vector3 where = stuck.Transform.Position;
      if (((UiTransform)roll.Transform).ContainsScreenPoint(Camera.Main.WorldToScreen(where).XY)) {
        _taken.Remove(stuck.place);
        stuck.Owner.Destroy();
      } else {
        stuck.place.x = where.x;
        stuck.place.y = where.y;
        Tweens.ShakeScale(stuck.Transform, 0.4f, new Vector3(0.2f, 0.2f, 0));
        Aud.GetChannel("stickers").Play("sounds/stick.wav", Aud.PlayPolicy.Multiple);
      }
      _saved.TListValue<Place>()["taken"] = _taken;
    }

    void TurnPage() {
      night.SetActive(!night.ActiveSelf);
      ShowPage();
    }

    void ShowPage() {
      foreach (Sticker old in Owner.GetComponentsInChildren<Sticker>()) old.Owner.Destroy();
      foreach (Place place in _taken)
        if (place.isNight == night.ActiveSelf) Show(place);
    }
  }
}
