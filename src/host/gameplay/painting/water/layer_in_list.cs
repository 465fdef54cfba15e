using System;

namespace Lumora.Nimbra.Water2D {

/// <summary>Lets a designer choose a text from a list.</summary>
public class LayerInList : Attribute {
  public string[] List { get; }
  public LayerInList(params string[] list) => List = list;
  /// <summary>A list that an editor makes by itself.</summary>
  public LayerInList(string typeName) {}
}

}
