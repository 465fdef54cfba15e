namespace Lumora.Nimbra.Water2D {

partial class WaterController {
  /// <summary>Makes an array of <c>size</c> items. Those that <c>args</c> doesn't have are <c>nullvalue</c>.</summary>
  public K[] ConvertToarrayOfSize<K>(int size, K nullvalue, params K[] args) {
    var array = new K[size];
    for (int i = 0; i < size; ++i) array[i] = i < args.Length ? args[i] : nullvalue;
    return array;
  }
}

}
