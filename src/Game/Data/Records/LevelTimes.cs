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

    /// <summary>The longest time for each medal, in descending order from bronze to special. -1 for medals that can't be earned.</summary>
    public List<float> MedalTimes = [];

    public static LevelTimes Default => new() { Time = 30, MedalTimes = [40, 20, 10, 5] };

    [OnDeserialized]
    private void AfterReading(StreamingContext context)
    {
        // The list may lack the special medal's time. If it contains that already, adding it again would push out another medal.
        var isSpecialMissing = SpecialTime != 0 && !MedalTimes.Contains(SpecialTime);
        var missingTime = isSpecialMissing ? SpecialTime : NoMedal;

        // Add placeholders for missing medals. In descending order, surplus placeholders are at the end, where they are cut off.
        var allTimes = MedalTimes.Concat([missingTime, NoMedal, NoMedal, NoMedal]);
        MedalTimes = [.. allTimes.OrderDescending().Take(MedalCount)];
    }
}

public sealed record MedalTime(MedalType Medal, float Time);
