using System;
using App.Main;
using Engine;

/// Calls on widgets, colours, materials and what cameras show.
static class Pictures {
  public static void WidgetsAreSwitched() {
    SceneObject widget = SceneObject.Create("widget");
    Toggle toggle = widget.AddComponent<Toggle>();
    Check.True(!toggle.DisableInteract().Interactable && toggle.EnableInteract().Interactable);
    Check.Equal(SelectableTransition.None, toggle.CancalAllTransitions().transition);
    Check.True(!toggle.Disable().Enabled && toggle.Enable().Enabled);
    string heard = "";
    toggle.RegOnValueChangedEvent(isOn => heard += isOn);
    toggle.IsOn = true;
    toggle.IsOn = false;
    Check.Equal("TrueFalse", heard);
    Image image = SceneObject.Create("image").AddComponent<Image>();
    Check.Equal(0.25f, image.FillAmount(0.25f).FillAmount);
  }

  public static void ColoursAreRead() {
    Check.Equal(new Color(1, 0, 0, 1), "#F00".HtmlStringToColor());
    Check.Equal(new Color(0, 0, 0, 1), "no colour".HtmlStringToColor());
    Check.Equal(new Color(0, 0, 0, 1), ((string)null).HtmlStringToColor());
    Check.Equal(new Color(1, 1, 1, 1), ColorExtension.White);
    Color color = Color.White;
    Check.True(!Color.TryParseHtml("no colour", ref color) && color == Color.White);
    LightmapExtension.SetAmbientLightHTMLStringColor("#00F");
    Check.Equal(1f, Rendering.AmbientColor.b);
  }

  public static void SpritesShowWholeTextures() {
    Sprite sprite = new Texture(8, 4).CreateSprite();
    Check.Equal(new Vector2(8, 4), sprite.Rect.Size);
    Check.Equal(new Vector2(4, 2), sprite.Pivot);
  }

  public static void CamerasTakePictures() {
    Camera camera = SceneObject.Create("camera").AddComponent<Camera>();
    camera.clear = CameraClear.Color;
    camera.background = new Color(0, 1, 0, 1);
    Texture picture = camera.CaptureCamera(new Rect(2, 2, 6.7f, 3));
    Check.Items("6, 3", new[] {picture.Width, picture.Height});
    Check.Equal(new Color(0, 1, 0, 1), picture.GetPixel(5, 2));
    Check.True(camera.target == null && RenderTexture.Active == null);
  }

  public static void MaterialsBecomeTransparent() {
    var glass = new Material();
    glass.EnableKeyword("_ALPHATEST_ON");
    glass.SetStandardMaterialToTransparentMode();
    Check.Items("5, 10, 0, 3000", new[] {glass.GetInt("_SrcBlend"), glass.GetInt("_DstBlend"), glass.GetInt("_ZWrite"), glass.RenderQueue});
    Check.Equal(3f, glass.GetFloat(MaterialExtension.Mode));
    Check.Items("_ALPHABLEND_ON", glass.Keywords);
  }

  public static void ShapesAreBlendedByName() {
    var mesh = new Mesh {Vertices = new Vector3[3]};
    mesh.AddBlendShapeFrame("frown", 100, new Vector3[3]);
    mesh.AddBlendShapeFrame("smile", 100, new Vector3[3]);
    SkinnedMeshRenderer face = SceneObject.Create("face").AddComponent<SkinnedMeshRenderer>();
    face.SharedMesh = mesh;
    face.SetBlendShapeWeightToName("smile", 40);
    Check.Items("0, 40", new[] {face.GetBlendShapeWeight(0), face.GetBlendShapeWeightToName("smile")});
  }

  public static void EffectsPlayAndStop() {
    SceneObject fountain = SceneObject.Create("fountain"), spray = SceneObject.Create("spray");
    spray.SetParent(fountain);
    ParticleSystem drops = spray.AddComponent<ParticleSystem>();
    fountain.StopEffect();
    Check.True(!drops.IsPlaying);
    fountain.PlayEffect();
    Check.True(drops.IsPlaying);
    fountain.StopEffect(true);
    Check.True(!drops.IsAlive);
  }
}
