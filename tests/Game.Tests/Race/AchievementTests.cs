/*
 * Checks which results unlock skins and when timed events begin and end. The first two tests write
 * personal bests straight into the progress of the campaign and then let a finished race or a
 * direct call check them; the others test the clock calculations alone.
 */
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Race;

public sealed class AchievementTests : PausedLevelTest
{
    private static CampaignProgressManager Colors => Context.Instance.GameProgressManager.For("Colors");

    /// <summary>
    /// The limit itself is not enough: 15 seconds earn nothing, 14.99 do.
    /// </summary>
    [Theory]
    [InlineData(15f, false)]
    [InlineData(14.99f, true)]
    public void The_end_of_any_race_grants_the_mace_for_a_fast_blue_c(float best, bool earned)
    {
        Colors.GetLevelResult("Blue C")!.PersonalBest = best;
        User.Click("RESUME");
        Run.Race.RaceOver();
        Assert.Equal(earned, Host.StepUntil(() => User.Sees("SKIN \"MACE\" HAS BEEN UNLOCKED"), 1));
    }

    [Theory]
    [InlineData(MedalType.Gold, false, false)]
    [InlineData(MedalType.Platinum, true, false)]
    [InlineData(MedalType.Special, true, true)]
    public void The_worst_medal_of_the_campaign_decides(MedalType worst, bool rainbow, bool hball)
    {
        foreach (var level in Colors.Campaign.ChapterLevels) Colors.GetLevelResult(level.Name!)!.PersonalBest = 0.1f;
        // All levels start with a time good for the best medal. Slowing just this one by tenths,
        // until its medal drops to the wanted one, must decide for the whole campaign.
        var last = Colors.Campaign.ChapterLevels[^1];
        while (Colors.GetBestMedal(last.Name!) > worst) Colors.GetLevelResult(last.Name!)!.PersonalBest += 0.1f;

        AchievementManager.CheckForAchievement();
        Assert.Equal((rainbow, hball), (AchievementManager.HasSkin("rainbow"), AchievementManager.HasSkin("hball")));
    }

    /// <summary>
    /// Pacific time is 7 hours behind UTC in summer and 8 in winter. The clock skips 02:30 on 8
    /// March, which counts with the winter offset, and shows 01:30 twice on 3 November, where the
    /// first one counts.
    /// </summary>
    [Theory]
    [InlineData("2019-11-01 10:00", "2019-11-01 17:00Z")]
    [InlineData("2019-12-19 10:00", "2019-12-19 18:00Z")]
    [InlineData("2020-03-08 02:30", "2020-03-08 10:30Z")]
    [InlineData("2019-11-03 01:30", "2019-11-03 08:30Z")]
    public void Holidays_end_by_the_pacific_clock_and_with_their_last_second(string local, string instant)
    {
        var time = DateTime.Parse(local);
        var end = DateTimeOffset.Parse(instant);
        var last = AchievementManager.UnixTime(time.Year, time.Month, time.Day, time.Hour, time.Minute, 0, "US/Pacific");
        var holiday = new TimeEvent(0, last);
        Assert.True(holiday.Contains(end) && !holiday.Contains(end.AddSeconds(1)));
    }

    [Fact]
    public void Without_a_time_server_the_clock_of_the_device_counts()
    {
        var now = DateTimeOffset.UtcNow.ToUnixTimeSeconds();
        var active = new TimeEvent(now - 60, now + 60).IsActive();
        // The answer must be there at once, without waiting for a task.
        Assert.True(active is { IsCompletedSuccessfully: true, Result: true });
    }
}
