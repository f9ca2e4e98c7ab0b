using Rollendra.Game.Data;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Unlocks skins for achievements in the campaign, for playing during holidays, and for codes from the community.</summary>
public sealed class AchievementManager : Singleton<AchievementManager>
{
    private const string CampaignName = "Colors";
    private const string Pacific = "US/Pacific";

    /// <summary>Hour of the day at which holidays begin and end, in the Pacific time zone.</summary>
    private const int HolidayHour = 10;

    /// <summary>Race time in seconds that the player has to beat for the "mace" skin.</summary>
    private const float FastTimeInBlueC = 15;

    private static readonly (string Skin, Func<CampaignProgressManager, bool> Earned)[] feats =
    [
        ("hball", static progress => HasMedalInAllLevels(progress, MedalType.Special)),
        ("rainbow", static progress => HasMedalInAllLevels(progress, MedalType.Platinum)),
        ("mace", static progress => BestTime(progress, "blue c") < FastTimeInBlueC),
    ];

    private static readonly (string Skin, DateOnly From, DateOnly To)[] holidays =
    [
        ("JackOLantern", new(2019, 10, 28), new(2019, 11, 1)),
        ("Christmas", new(2019, 12, 19), new(2020, 1, 16)),
        ("Christmas", new(2020, 12, 22), new(2021, 1, 19)),
    ];

    public static void CheckForAchievement() => UnlockEarnedSkins().Forget();

    public static bool HasSkin(string name) => Context.Instance.SkinManager.HasSkin(name);

    public static void UnlockSkin(string name)
    {
        if (HasSkin(name)) return;
        Context.Instance.SkinManager.UnlockSkin(name);
        Prizes.Announce("Skin", $"\"{name.ToTitleCase()}\"");
    }

    /// <summary>
    /// Converts a local time to Unix time. If a clock change skips the time, returns an hour later. If the time occurs twice, returns its
    /// first occurrence.
    /// </summary>
    public static long UnixTime(int year, int month, int day, int hour, int minute, int second, string tzdb)
    {
        var zone = FindTimeZone(tzdb);
        var local = new DateTime(year, month, day, hour, minute, second);

        // Use the offset from before the clock change, which still applied a day earlier.
        var isAtClockChange = zone.IsInvalidTime(local) || zone.IsAmbiguousTime(local);
        var offset = zone.GetUtcOffset(isAtClockChange ? local.AddDays(-1) : local);
        return new DateTimeOffset(local, offset).ToUnixTimeSeconds();
    }

    private static TimeZoneInfo FindTimeZone(string tzdb)
    {
        if (TimeZoneInfo.TryFindSystemTimeZoneById(tzdb, out var zone)) return zone;
        return tzdb == Pacific ? MakePacificZone() : throw new TimeZoneNotFoundException($"There is no time zone [{tzdb}].");
    }

    public void UnlockCode(string code)
    {
        code = code.Trim();
        if (code == "") return;
        if (code.Equals(Context.Services.DiscordCode, StringComparison.OrdinalIgnoreCase)) UnlockSkin("Discord");
        if (code.Equals(Context.Services.YoutubeCode, StringComparison.OrdinalIgnoreCase)) UnlockSkin("Youtube");
    }

    protected override void OnSingletonAwake() { }

    /// <summary>Unlocks the skins for the feats that the player has achieved so far, and for the current holiday.</summary>
    private static async Task UnlockEarnedSkins()
    {
        var progress = Context.Instance.GameProgressManager.Managers.GetValueOrDefault(CampaignName);
        foreach (var (skin, isEarned) in feats)
            if (progress != null && !HasSkin(skin) && isEarned(progress)) UnlockSkin(skin);

        foreach (var (skin, from, to) in holidays)
        {
            if (HasSkin(skin)) continue;
            var holiday = new TimeEvent(MorningOf(from), MorningOf(to));
            if (await holiday.IsActive()) UnlockSkin(skin);
        }
    }

    private static bool HasMedalInAllLevels(CampaignProgressManager progress, MedalType lowestMedal) =>
        progress.Campaign.ChapterLevels.TrueForAll(level => progress.GetBestMedal(level.Name!) >= lowestMedal);

    private static float? BestTime(CampaignProgressManager progress, string levelName)
    {
        var level = progress.Campaign.ChapterLevels.Find(entry => levelName.Equals(entry.Name, StringComparison.OrdinalIgnoreCase));
        return level == null ? null : progress.GetLevelResult(level.Name!)?.PersonalBest;
    }

    private static long MorningOf(DateOnly day) => UnixTime(day.Year, day.Month, day.Day, HolidayHour, 0, 0, Pacific);

    /// <summary>Creates the time zone for systems without a time zone database, or whose database lacks the old ID "US/Pacific".</summary>
    private static TimeZoneInfo MakePacificZone()
    {
        // Since 2007, summer time lasts from the second Sunday in March to the first in November.
        var summerTime = TimeZoneInfo.AdjustmentRule.CreateAdjustmentRule(
            dateStart: new DateTime(2007, 1, 1),
            dateEnd: DateTime.MaxValue.Date,
            daylightDelta: TimeSpan.FromHours(1),
            daylightTransitionStart: TwoOClockOnSunday(month: 3, week: 2),
            daylightTransitionEnd: TwoOClockOnSunday(month: 11, week: 1));
        return TimeZoneInfo.CreateCustomTimeZone(Pacific, TimeSpan.FromHours(-8), Pacific, Pacific, Pacific, [summerTime]);

        static TimeZoneInfo.TransitionTime TwoOClockOnSunday(int month, int week) =>
            TimeZoneInfo.TransitionTime.CreateFloatingDateRule(DateTime.MinValue.AddHours(2), month, week, DayOfWeek.Sunday);
    }
}
