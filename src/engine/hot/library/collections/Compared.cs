namespace System.Collections {
  /// A collection whose items are found or sorted by a comparer, which is null for the natural one.
  interface ICompared { object GivenComparer { get; } }
}
