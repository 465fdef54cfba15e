namespace App.Main {

partial class SubAppDataHelper {
  /// <summary>Takes a segment's key apart, such as "zh[s$bonus]". All three are null for a key of another form.</summary>
  public static (string lang, string sectionType, string sectionName) GetSegmentInfo(string key) {
    BundleSubAppDataModel.SectionInfo section = BundleSubAppDataModel.SectionInfo.Parse(key);
    return (section.Lang, section.SectionType, section.SectionName);
  }
}

}
