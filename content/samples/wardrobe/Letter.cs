using System.Collections.Generic;
using ChineseCharacters;
using Engine;

namespace Wardrobe {
  /// <summary>The first letter of the bear's name. A star shows where the finger begins, and goes before it along the stroke.
  /// A finished letter is wiped off after a while, to be written again.</summary>
  public class Letter : Component {
    public Material paper, pen;
    public Color empty, ink;
    public SceneObject star;
    public Bear bear;

    WriteWord _word;
    int _stroke;
    float _written;  // how much of the stroke, from 0 to 1

    protected override void OnStart() {
      _word = Owner.GetComponent<WriteWord>();
      _word.InitBase();
      Begin();
    }

    void Begin() {
      _word.Init(paper, empty);
      star.SetActive(true);
      Go(0);
    }

    void Go(int stroke) {
      _stroke = stroke;
      _written = 0;
      star.Transform.LocalPosition = _word.Strokes[stroke].Owner.GetComponent<Stroke>().PointAt(0);
    }

    public void Write(Stroke stroke, float part) {
      if (_stroke == _word.Strokes.Length || stroke.Word != _word.Strokes[_stroke]) return;
      if (part < _written || part > _written + 0.3f) return;  // it goes on where it has stopped
      var places = new List<Vector2>();
      for (; _written < part; _written += 0.02f) places.Add(new Vector2(_written, 0.5f));
      stroke.Word.Write(places, pen);
      star.Transform.LocalPosition = stroke.PointAt(part);
      if (part > 0.9f) Finish(stroke);
    }

    void Finish(Stroke stroke) {
      stroke.Word.CompleteWrite(ink);
      if (_stroke + 1 < _word.Strokes.Length) {
        Go(_stroke + 1);
        return;
      }
      _stroke++;
      star.SetActive(false);
      bear.Cheer();
      InvokeAfter(6, Begin);
    }
  }
}
