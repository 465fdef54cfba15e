using Engine;
using Lumora.Nimbra.Interaction;
using Pivra;

namespace Bath {
  /// <summary>Floats on the water, which rocks it and carries it along. A tap makes it hop, and a finger can lift it and
  /// drop it somewhere else. There it waits for the next bath.</summary>
  public class Toy : Component {
    public Tub tub;
    public string sound;

    const float Room = 4.4f;  // how far it gets from the middle of the tub

    Rigidbody _body;
    bool _isWet;
    Save.IRegion _saved;

    protected override void OnStart() {
      _body = Owner.GetComponent<Rigidbody>();
      _saved = Save.Provider.GetRegion("bath");
      if (_saved.Has(Name + ".x"))
        Transform.Position = new Vector3(_saved.FloatValue[Name + ".x"], 0, _saved.FloatValue[Name + ".z"]);
      Owner.OnDrag3D(Camera.Main, toy => Lift(), toy => Carry(), toy => Drop())
           .SetAxisLimit(LimitShaft.Y, Vector3.Up)
           .OnClick(toy => Hop());
      InvokeEvery(Random.Range(0f, 1f), 1, Rock);
    }

    /// <summary>Makes small rings, even when nobody plays.</summary>
    void Rock() {
      if (_isWet) tub.Splash(Transform.Position, 0.004f);
    }

    void Lift() {
      _body.IsKinematic = true;
      Aud.GetChannel("toys").Play(sound, Aud.PlayPolicy.Multiple);
    }

    void Carry() {
      Vector3 place = Transform.Position;
      place.y = 0;
      if (place.Length > Room) place *= Room / place.Length;
      Transform.Position = place + new Vector3(0, 0.9f, 0);
    }

    void Hop() {
      Drop();
      _body.Velocity = new Vector3(Random.Range(-2f, 2f), 5, 0);
    }

    void Drop() {
      _body.IsKinematic = false;
      _body.Velocity = new Vector3(0, 0, 0);
      _saved.FloatValue[Name + ".x"] = Transform.Position.x;
      _saved.FloatValue[Name + ".z"] = Transform.Position.z;
    }

    protected override void OnFixedUpdate() {
      if (_body.IsKinematic) return;
      Vector3 place = Transform.Position, speed = _body.Velocity;
      float depth = tub.HeightAt(place) - place.y;
      if (depth > 0 && !_isWet) Land(-speed.y);
      _isWet = depth > 0;

      Vector3 slope = SlopeAt(place), push = new Vector3(0, 0, 0);
      if (_isWet) push = new Vector3(-6 * slope.x, 70 * depth, -6 * slope.z) - 3 * speed + Current(place);
      var outwards = new Vector3(place.x, 0, place.z);
      if (outwards.Length > Room) push -= 4 * outwards;
      _body.Velocity = speed + push * Time.FixedDelta;
      _body.AngularVelocity = new Vector3(0, 0, 0);
      Transform.EulerAngles = new Vector3(0, 0, 25 * slope.x);
    }

    void Land(float speed) {
      if (speed < 1) return;  // it only rocks
      tub.Splash(Transform.Position, 0.003f * speed);
      Aud.GetChannel("water").Play("sounds/plop.wav", Aud.PlayPolicy.Multiple);
    }

    /// <summary>Goes slowly round the tub.</summary>
    static Vector3 Current(Vector3 place) => 0.25f * new Vector3(-place.z, 0, place.x);

    Vector3 SlopeAt(Vector3 place) {
      var right = new Vector3(0.4f, 0, 0);
      var back = new Vector3(0, 0, 0.4f);
      return new Vector3(tub.HeightAt(place + right) - tub.HeightAt(place - right), 0,
                         tub.HeightAt(place + back) - tub.HeightAt(place - back));
    }
  }
}
