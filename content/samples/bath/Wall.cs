using System;
using System.Collections.Generic;
using App.Main;
using Engine;
using Pivra;

namespace Bath {
  /// <summary>A finger draws on it with foam out of the bottle. The drawing stays until the shower runs.</summary>
  public class Wall : Component, IPointerDownReceiver, IDragReceiver, IPointerUpReceiver {
    public SceneObject foam;
    public Transform bottle, mouth;
    public List<Color> colors;

    const int Most = 60;  // strokes; more would reach over the shower

    DrawLineController _lines;
    Save.IRegion _saved;
    List<Stroke> _drawing;
    Stroke _stroke;  // the one that is being drawn
    int _color;
    int _finger;
    Vector3 _shelf;  // where the bottle stands

    protected override void OnStart() {
      _shelf = bottle.Position;
      TakeFoam();
      _saved = Save.Provider.GetRegion("bath");
      _drawing = (List<Stroke>)_saved.TListValue<Stroke>()["drawing"] ?? new List<Stroke>();
      _drawing.RemoveRange(0, Math.Max(0, _drawing.Count - Most));
      foreach (Stroke stroke in _drawing) {
        foreach (Vector3 place in stroke.places) Spray(place, stroke.color);
        Finish(stroke);
      }
    }

    void TakeFoam() {
      _lines = new DrawLineController();
      _lines.Setup(foam, mouth, lineWidth: 0.42f, drawStep: 0.1f, lineSmoothness: 6, breakTime: 1000);
    }

    public void OnPointerDown(PointerEventData data) {
      if (_stroke != null) return;  // there is only one bottle
      if (_drawing.Count == Most) ForgetFirst();
      _finger = data.pointerId;
      _stroke = new Stroke { color = colors[_color++ % colors.Count] };
      _drawing.Add(_stroke);
      Tweens.KillAll(bottle);
      Aud.GetChannel("toys").Play("sounds/spray.wav", Aud.PlayPolicy.Multiple);
      Follow(data.position);
      Follow(data.position + new Vector2(10, 0));  // so that a tap leaves a dab
    }

    public void OnDrag(PointerEventData data) {
      if (_stroke != null && data.pointerId == _finger) Follow(data.position);
    }

    public void OnPointerUp(PointerEventData data) {
      if (_stroke != null && data.pointerId == _finger) PutBack();
    }

    void ForgetFirst() {
      _drawing.RemoveAt(0);
      Fade(_lines.TotalLines[0]);
      _lines.TotalLines.RemoveAt(0);
      foreach (SceneObject line in _lines.TotalLines) line.GetComponent<LineRenderer>().sortingOrder--;
    }

    static void Fade(SceneObject line) {
      Material look = line.GetComponent<LineRenderer>().Material;
      Tweens.To(() => look.MainColor, color => look.MainColor = color, new Color(1, 1, 1, 0), 0.8f);
      line.Destroy(0.8f);
    }

    void PutBack() {
      Finish(_stroke);
      _stroke = null;
      _saved.TListValue<Stroke>()["drawing"] = _drawing;
      Tweens.Move(bottle, _shelf, 0.5f);
    }

    void Follow(Vector2 finger) {
      Ray sight = Camera.Main.ScreenRay(new Vector3(finger.x, finger.y, 0));
      if (!Owner.GetComponent<BoxCollider>().Raycast(sight, out RayHit hit)) return;
      bottle.Position += hit.point - new Vector3(0.5f, 0, 0.5f) - mouth.Position;
      _stroke.places.Add(hit.point);
      Spray(hit.point, _stroke.color);
    }

    void Spray(Vector3 place, Color color) {
      _lines.Draw(place, 0.1f);
      _lines.CurLineRenderer.Material.MainColor = color;
    }

    /// <summary>Brings all foam of a stroke to its place, even what still flies.</summary>
    void Finish(Stroke stroke) {
      _lines.CurLineRenderer.Points = stroke.places.ToArray();
      _lines.EndDrawLine();
    }

    protected override void OnUpdate() => _lines.Tick();

    /// <summary>Lets the drawing fade. New foam can come at once.</summary>
    public void Wash() {
      if (_stroke != null) PutBack();
      foreach (SceneObject line in _lines.TotalLines) Fade(line);
      TakeFoam();
      _drawing.Clear();
      _saved.Delete("drawing");
    }
  }

  public class Stroke {
    public Color color;
    public List<Vector3> places = new List<Vector3>();
  }
}
