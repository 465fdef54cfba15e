using App.Common;
using Engine;

/// Components that only pass on what happens.
static class Listeners {
  public static void AViewTellsOfItsEndAndAsksAboutTheBackKey() {
    var view = SceneObject.Create("View").AddComponent<ViewBinder>();
    Check.True(!view.OnKeyboardBack());
    view.OnKeyEventBack = () => true;
    Check.True(view.OnKeyboardBack());
    bool isGone = false;
    view.OnViewDestroy = () => isGone = true;
    view.Owner.DestroyNow();
    Check.True(isGone);
  }

  public static void ADirectorTellsOfItsMarkers() {
    SceneObject stage = SceneObject.Create("Stage");
    var director = stage.AddComponent<Director>();
    var notifier = stage.AddComponent<SequenceNotifier>();
    Check.True(notifier.director == director);
    var timeline = new TimelineAsset();
    timeline.markers.Add(new TimelineMarker {time = 0.5});
    timeline.OnLoad();
    director.asset = timeline;
    TimelineMarker heard = null;
    Object context = null;
    notifier.OnSequenceNotify = (node, marker, from) => { heard = marker; context = from; };
    director.Play();
    Check.True(heard == null);
    director.Evaluate(1);
    Check.True(heard == timeline.markers[0] && context == director);
  }
}
