using System.Runtime.Serialization;

namespace Rollendra.Game.Data;

/// <summary>A level's time limit and the times that earn its medals, all in seconds.</summary>
public sealed class LevelTimes
{
    private const int MedalCount = 5;
    private const float NoMedal = -1;

    public float Time;

    /// <summary>Time for the special medal, the highest one. 0 if the level has no such medal.</summary>
    public float SpecialTime;

    /// <summary>The time needed for each medal, from bronze to special, in descending order. -1 for medals that can't be earned.</summary>
    public List<float> MedalTimes = [];

    public static LevelTimes Default => new() { Time = 30, MedalTimes = [40, 20, 10, 5] };

    [OnDeserialized]
    private void AfterReading(StreamingContext context)
    {
        // Add the special time, unless the list already contains it from an earlier save. A duplicate would push out another medal.
        var needsSpecialTime = SpecialTime != 0 && !MedalTimes.Contains(SpecialTime);
        var specialTime = needsSpecialTime ? SpecialTime : NoMedal;

        // Add placeholders for missing medals. In descending order, surplus placeholders are at the end, where they are cut off.
        var allTimes = MedalTimes.Concat([specialTime, NoMedal, NoMedal, NoMedal]);
        MedalTimes = [.. allTimes.OrderDescending().Take(MedalCount)];
    }
}

public sealed record MedalTime(MedalType Medal, float Time);
