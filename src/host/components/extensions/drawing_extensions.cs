using Engine;

namespace App.Main {

public static class ColorExtension {
  public static readonly Color White = Color.White;

  /// <summary>The colour of a text such as "#FF8000" or "red". For any other text it is black.</summary>
  public static Color HtmlStringToColor(this string htmlString) {
    Color color = Color.Black;
    Color.TryParseHtml(htmlString, ref color);
    return color;
  }
}

public static class LightmapExtension {
  /// <summary>Sets the light that falls on everything in the scene.</summary>
  public static void SetAmbientLightHTMLStringColor(string htmlStringColor) =>
      Rendering.AmbientColor = htmlStringColor.HtmlStringToColor();
}

public static class TextureExtensions {
  /// <summary>A sprite of the whole texture, with the pivot in its middle.</summary>
  public static Sprite CreateSprite(this Texture self) => Sprite.Create(self);
}

public static class CameraExtension {
  /// <summary>Has the camera draw once, and returns a part of that picture. <c>rect</c> is given in pixels of the
  /// screen.</summary>
  public static Texture CaptureCamera(this Camera camera, Rect rect) {
    RenderTexture target = camera.target, active = RenderTexture.Active;
    var picture = new RenderTexture(Screen.Width, Screen.Height);
    try {
      camera.target = picture;
      camera.Render();
      RenderTexture.Active = picture;
      var copy = new Texture((int)rect.width, (int)rect.height, PixelFormat.RGB8);
      copy.ReadTarget(rect, 0, 0);
      copy.Apply();
      return copy;
    } finally {
      camera.target = target;
      RenderTexture.Active = active;
      picture.Destroy();
    }
  }
}

public static class SkinnedMeshRendererExtension {
  public static void SetBlendShapeWeightToName(this SkinnedMeshRenderer skinnedMeshRenderer, string blendShapeName,
                                               float value) =>
      skinnedMeshRenderer.SetBlendShapeWeight(ShapeOf(skinnedMeshRenderer, blendShapeName), value);
  public static float GetBlendShapeWeightToName(this SkinnedMeshRenderer skinnedMeshRenderer, string blendShapeName) =>
      skinnedMeshRenderer.GetBlendShapeWeight(ShapeOf(skinnedMeshRenderer, blendShapeName));

  static int ShapeOf(SkinnedMeshRenderer renderer, string name) => renderer.SharedMesh.FindBlendShape(name);
}

public static class MaterialExtension {
  public static readonly int Mode = Shader.PropertyId("_Mode");
  public static readonly int SrcBlend = Shader.PropertyId("_SrcBlend");
  public static readonly int DstBlend = Shader.PropertyId("_DstBlend");
  public static readonly int ZWrite = Shader.PropertyId("_ZWrite");

  /// <summary>Lets a material of the shader "Standard" be seen through, as far as its colour's alpha says.</summary>
  public static void SetStandardMaterialToTransparentMode(this Material self) {
    self.SetFloat(Mode, 3);
    self.SetInt(SrcBlend, 5);   // the alpha
    self.SetInt(DstBlend, 10);  // one minus the alpha
    self.SetInt(ZWrite, 0);
    self.DisableKeyword("_ALPHATEST_ON");
    self.EnableKeyword("_ALPHABLEND_ON");
    self.DisableKeyword("_ALPHAPREMULTIPLY_ON");
    self.RenderQueue = 3000;
  }
}

public static class ParticleSystemExtension {
  /// <summary>Stops all particle systems on the object and below. Particles that fly already are left alone, unless
  /// <c>isClear</c> is true.</summary>
  public static void StopEffect(this SceneObject obj, bool isClear = false) {
    foreach (ParticleSystem each in obj.GetComponentsInChildren<ParticleSystem>()) {
      each.Stop();
      if (isClear) each.Clear();
    }
  }
  /// <summary>Starts all particle systems on the object and below.</summary>
  public static void PlayEffect(this SceneObject obj) {
    foreach (ParticleSystem each in obj.GetComponentsInChildren<ParticleSystem>()) each.Play();
  }
}

}
