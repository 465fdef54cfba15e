using System.Collections.ObjectModel;
using System.Runtime.Serialization;

namespace System {
  /// Universal time, the device's zone, and zones with a fixed offset. There is no database of the others.
  public sealed class TimeZoneInfo {
    readonly TimeSpan? _offset;  // the device's changes over the year

    TimeZoneInfo(string id, TimeSpan? offset, string displayName, string standardName) {
      Id = Argument.NotNull(id, nameof(id));
      _offset = offset;
      DisplayName = displayName;
      StandardName = standardName;
    }

    public static TimeZoneInfo Utc { get; } = new TimeZoneInfo("UTC", TimeSpan.Zero, "UTC", "UTC");
    public static TimeZoneInfo Local { get; } = new TimeZoneInfo("Local", null, "Local", "Local");

    public static TimeZoneInfo CreateCustomTimeZone(string id, TimeSpan baseUtcOffset, string displayName,
                                                    string standardDisplayName) =>
        new TimeZoneInfo(id, DateTimeOffset.UnixEpoch.ToOffset(baseUtcOffset).Offset, displayName, standardDisplayName);

    public static TimeZoneInfo FindSystemTimeZoneById(string id) =>
        Argument.NotNull(id, nameof(id)) == Utc.Id ? Utc
        : id == Local.Id ? Local
        : throw new TimeZoneNotFoundException("The time zone ID '" + id + "' was not found on the local computer.");

    public static ReadOnlyCollection<TimeZoneInfo> GetSystemTimeZones() =>
        new ReadOnlyCollection<TimeZoneInfo>(new[] { Utc, Local });

    public string Id { get; }
    public string DisplayName { get; }
    public string StandardName { get; }
    public TimeSpan BaseUtcOffset => StandardOffsetIn(DateTime.UtcNow.Year);

    public TimeSpan GetUtcOffset(DateTimeOffset dateTimeOffset) => _offset ?? dateTimeOffset.ToLocalTime().Offset;
    public TimeSpan GetUtcOffset(DateTime dateTime) => _offset ?? GetUtcOffset(new DateTimeOffset(dateTime));
    public bool IsDaylightSavingTime(DateTime dateTime) => GetUtcOffset(dateTime) > StandardOffsetIn(dateTime.Year);

    /// On either side of the equator one of the two days is in winter.
    TimeSpan StandardOffsetIn(int year) => new TimeSpan(
        Math.Min(GetUtcOffset(new DateTime(year, 1, 15)).Ticks, GetUtcOffset(new DateTime(year, 7, 15)).Ticks));

    public static DateTimeOffset ConvertTime(DateTimeOffset dateTimeOffset, TimeZoneInfo destinationTimeZone) =>
        dateTimeOffset.ToOffset(
            Argument.NotNull(destinationTimeZone, nameof(destinationTimeZone)).GetUtcOffset(dateTimeOffset));
    public static DateTime ConvertTime(DateTime dateTime, TimeZoneInfo destinationTimeZone) =>
        ConvertTime(dateTime, dateTime.Kind == DateTimeKind.Utc ? Utc : Local, destinationTimeZone);
    public static DateTime ConvertTimeFromUtc(DateTime dateTime, TimeZoneInfo destinationTimeZone) =>
        ConvertTime(dateTime, Utc, destinationTimeZone);
    public static DateTime ConvertTimeToUtc(DateTime dateTime) => ConvertTime(dateTime, Utc);
    public static DateTime ConvertTimeToUtc(DateTime dateTime, TimeZoneInfo sourceTimeZone) =>
        ConvertTime(dateTime, sourceTimeZone, Utc);

    public static DateTime ConvertTime(DateTime dateTime, TimeZoneInfo sourceTimeZone,
                                       TimeZoneInfo destinationTimeZone) {
      Argument.NotNull(sourceTimeZone, nameof(sourceTimeZone));
      if (dateTime.Kind != DateTimeKind.Unspecified && dateTime.Kind != sourceTimeZone.Kind)
        throw new ArgumentException("The kind of the time does not match the zone.", nameof(sourceTimeZone));
      var moment = new DateTimeOffset(dateTime.Ticks, sourceTimeZone.GetUtcOffset(dateTime));
      return new DateTime(ConvertTime(moment, destinationTimeZone).Ticks, destinationTimeZone.Kind);
    }

    DateTimeKind Kind => this == Utc ? DateTimeKind.Utc : this == Local ? DateTimeKind.Local : DateTimeKind.Unspecified;

    public override string ToString() => DisplayName;
  }

  public class TimeZoneNotFoundException : Exception {
    public TimeZoneNotFoundException() {}
    public TimeZoneNotFoundException(string message) : base(message) {}
    protected TimeZoneNotFoundException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }
}
