namespace Lumora.Corla {

partial class LMJsonObject {
  /// <summary>The hash code of the value.</summary>
  public override int GetHashCode() => Raw?.GetHashCode() ?? 0;
}

}
