using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Rope;
using Lumora.Nimbra.Softbody;

class Wind : IVerletRopeForce {
  public int calls;
  public Vector3 GetForce(RopeSegment ropeSegment, Vector3 force) {
    ++calls;
    return force + new Vector3(4, 0, 0);
  }
}

static class Soft {
  public static void RopesAreMadeByCode() {
    var rope = SceneObject.Create("rope").AddComponent<VerletRope>();
    var hook = new VerletRopeAttach {controlPoint = SceneObject.Create("hook").Transform};
    rope.AddAttachPoint(hook);
    rope.CreateRope(5, new Vector3(1, 0, 0));
    rope.Simulate(0.02f);
    Check.Equal(5, rope.segmentLength);
    Check.Equal(hook.controlPoint, rope.GetAttachPoint(0));
    rope.RemoveAttachPoint(hook);
    Check.Throws<System.ArgumentOutOfRangeException>(() => rope.GetAttachPoint(0));
  }

  public static void GamesHaveForcesOfTheirOwn() {
    var rope = SceneObject.Create("rope").AddComponent<VerletRope>();
    rope.worldForces = new Vector3(0, -8, 0);
    var wind = new Wind();
    var forces = new List<IVerletRopeForce>();
    var simulation = new VerletRopeSimulationParallel(rope, new List<VerletRopeAttach>(), forces);
    simulation.CreateRope(2, new Vector3(0, 0, 0));
    forces.Add(wind);
    simulation.Simulate(0.5f);
    Check.Equal(new Vector3(1, -2, 0), simulation.GetPosition(1));
    Check.Equal(2, wind.calls);
    simulation.OnDispose();
  }

  public static void JelliesAreMadeByCode() {
    var jelly = SceneObject.Create("jelly").AddComponent<JellySoftbody>();
    jelly.Bones = new[] {SceneObject.Create("bone").Transform, null};
    jelly.Renderer = jelly.Owner.AddComponent<SkinnedMeshRenderer>();
    jelly.ApplyProperties();
    jelly.UpdateSoftbody();
    jelly.Threshold = 0.5f;
    Check.Equal(0.1f, jelly.Threshold);
    Check.Equal(0.02f, JellyProp.Default.threshold);
  }
}
