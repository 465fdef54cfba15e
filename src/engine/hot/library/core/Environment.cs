namespace System {
  public static class Environment {
    public static string NewLine => "\n";
  }
}
