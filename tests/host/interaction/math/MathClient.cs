using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Math;
using Omber.Path;
using LineRenderer = Omber.Tools.LineRenderer;

static class MathClient {
  static float Calculate() {
    var expression = new MathematicalExpression();
    expression.AddFunction("double", 1, x => x[0] * 2);
    return expression.Evaluate("double(x)", new Dictionary<string, float> {{"x", 2}}) + expression.Evaluate("1+1");
  }

  static void Follow(SceneObject train, BezierCurve track, float t) {
    track.AddNode().origin = new Vector3(3, 0, 0);
    track.AddNode(new BezierCurve.BezierCurveNode {type = BezierCurve.ConnectionType.Linked, handle0 = Vector3.Up});
    track.ResolutionFactor = BezierCurve.ResFactor.High;
    track.customResolutionFactor = track.CustomResolutionFactor * 2;
    track[0].angle = 30;
    Quaternion rotation;
    train.Transform.Position = track.GetVectorLinearMode(t, out rotation);
    train.Transform.Rotation = rotation;
  }

  static bool Look(SceneObject eye, UiTransform picture, Vector2 finger) {
    float angle = VectorMath.GetVectorAngle(eye.Transform.Forward, Vector3.Up, Vector3.Right);
    Vector2 uv = UIMath.ScreenPositionToUV(finger, picture.Owner, Camera.Main);
    return angle > 0 && uv.x < 1 && SphereMath.PositionTest(eye.Transform.Position, Vector3.Zero, 1) == 1;
  }

  static Vector3? Draw(LineRenderer line, Transform[] places) {
    line.pathPoints = places;
    line.InitWithRespectToXYPlane();
    var path = new OmberPath();
    path.AddKeyFrame(places[0].Position, 0);
    var curve = new Omber.Tween.BezierCurve();
    curve.AddPoint(path.Evaluate(0.5f));
    return curve.Evaluate(0);
  }
}
