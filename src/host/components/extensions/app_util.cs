using System;

namespace App.Common {

public static class AppUtil {
  /// <summary>The name of the platform for which content is built.</summary>
  public static string BuildTargetName => "android";
  /// <summary>The same of a desktop computer. No game runs on one.</summary>
  public static string StandaloneTargetName => throw new NotSupportedException("不支持当前平台！");

  /// <summary>Joins the parts of an address. Where two parts meet, one slash of each side is left out for the one between
  /// them.</summary>
  public static string UrlCombine(string baseUrl, params string[] urls) {
    if (string.IsNullOrEmpty(baseUrl)) throw new ArgumentNullException("baseUrl");
    string result = WithoutLastSlash(baseUrl);
    foreach (string url in urls)
      result += "/" + WithoutLastSlash(url.StartsWith("/", StringComparison.Ordinal) ? url.Substring(1) : url);
    return result;
  }

  static string WithoutLastSlash(string url) =>
      url.EndsWith("/", StringComparison.Ordinal) ? url.Substring(0, url.Length - 1) : url;
}

}
