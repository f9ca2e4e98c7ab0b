using Rollendra.Game.Data;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Grants the skins that are earned: by feats in the campaign, by playing on holidays, and by the community's codes.</summary>
public sealed class AchievementManager : Singleton<AchievementManager>
{
    private const string CampaignName = "Colors";
    private const string Pacific = "US/Pacific";
    private const int HolidayHour = 10;

    private static readonly (string Skin, Func<CampaignProgressManager, bool> Earned)[] feats =
    [
        ("hball", static progress => HasEverywhere(progress, MedalType.Special)),
        ("rainbow", static progress => HasEverywhere(progress, MedalType.Platinum)),
        ("mace", static progress => BestTime(progress, "blue c") < 15),
    ];

    private static readonly (string Skin, DateOnly From, DateOnly To)[] holidays =
    [
        ("JackOLantern", new(2019, 10, 28), new(2019, 11, 1)),
        ("Christmas", new(2019, 12, 19), new(2020, 1, 16)),
        ("Christmas", new(2020, 12, 22), new(2021, 1, 19)),
    ];

    public static void CheckForAchievement() => Check().Forget();

    public static bool HasSkin(string name) => Context.Instance.SkinManager.HasSkin(name);

    public static void UnlockSkin(string name)
    {
        if (HasSkin(name)) return;
        Context.Instance.SkinManager.UnlockSkin(name);
        Prizes.Announce("Skin", $"\"{name.ToTitleCase()}\"");
    }

    /// <summary>A local time that a clock change skips counts as an hour later. If one occurs twice, its first occurrence counts.</summary>
    public static long UnixTime(int year, int month, int day, int hour, int minute, int second, string tzdb)
    {
        var zone = TimeZoneInfo.TryFindSystemTimeZoneById(tzdb, out var known) ? known
            : tzdb == Pacific ? PacificByRule() : throw new TimeZoneNotFoundException($"There is no time zone [{tzdb}].");
        var local = new DateTime(year, month, day, hour, minute, second);
        var atChange = zone.IsInvalidTime(local) || zone.IsAmbiguousTime(local);
        return new DateTimeOffset(local, zone.GetUtcOffset(atChange ? local.AddDays(-1) : local)).ToUnixTimeSeconds();
    }

    public void UnlockCode(string code)
    {
        code = code.Trim();
        if (code == "") return;
        if (code.Equals(Context.Services.DiscordCode, StringComparison.OrdinalIgnoreCase)) UnlockSkin("Discord");
        if (code.Equals(Context.Services.YoutubeCode, StringComparison.OrdinalIgnoreCase)) UnlockSkin("Youtube");
    }

    protected override void OnSingletonAwake() { }

    private static async Task Check()
    {
        var progress = Context.Instance.GameProgressManager.Managers.GetValueOrDefault(CampaignName);
        foreach (var (skin, earned) in feats)
            if (progress != null && !HasSkin(skin) && earned(progress)) UnlockSkin(skin);

        foreach (var (skin, from, to) in holidays)
            if (!HasSkin(skin) && await new TimeEvent(MorningOf(from), MorningOf(to)).IsActive()) UnlockSkin(skin);
    }

    private static bool HasEverywhere(CampaignProgressManager progress, MedalType least) =>
        progress.Campaign.ChapterLevels.TrueForAll(level => progress.GetBestMedal(level.Name!) >= least);

    private static float? BestTime(CampaignProgressManager progress, string level) =>
        progress.Campaign.ChapterLevels.Find(entry => level.Equals(entry.Name, StringComparison.OrdinalIgnoreCase)) is { } found
            ? progress.GetLevelResult(found.Name!)?.PersonalBest
            : null;

    private static long MorningOf(DateOnly day) => UnixTime(day.Year, day.Month, day.Day, HolidayHour, 0, 0, Pacific);

    /// <summary>For systems that don't know the time zone by this old name, or know no time zones at all.</summary>
    private static TimeZoneInfo PacificByRule()
    {
        var summer = TimeZoneInfo.AdjustmentRule.CreateAdjustmentRule(
            new DateTime(2007, 1, 1), DateTime.MaxValue.Date, TimeSpan.FromHours(1), Sunday(month: 3, week: 2), Sunday(month: 11, week: 1));
        return TimeZoneInfo.CreateCustomTimeZone(Pacific, TimeSpan.FromHours(-8), Pacific, Pacific, Pacific, [summer]);

        static TimeZoneInfo.TransitionTime Sunday(int month, int week) =>
            TimeZoneInfo.TransitionTime.CreateFloatingDateRule(DateTime.MinValue.AddHours(2), month, week, DayOfWeek.Sunday);
    }
}
