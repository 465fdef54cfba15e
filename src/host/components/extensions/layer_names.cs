using System;

namespace App.Main {

/// <summary>The names that a game gives to its layers, so that its code needs no numbers.
/// <code>
/// LayerNames.Set(8, "toys");
/// ball.Layer("toys");
/// </code>
/// Layer 0 is "Default" at first.</summary>
public static class LayerNames {
  static readonly string[] _names = new string[32];
  static LayerNames() => _names[0] = "Default";

  public static void Set(int layer, string name) => _names[layer] = name;
  /// <summary>The number of the layer with this name.</summary>
  /// <exception cref="ArgumentException">No layer has this name.</exception>
  public static int Find(string name) {
    int layer = name == null ? -1 : Array.IndexOf(_names, name);
    return layer >= 0 ? layer : throw new ArgumentException($"No layer is called \"{name}\".");
  }
}

}
