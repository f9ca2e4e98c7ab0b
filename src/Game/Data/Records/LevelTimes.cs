using System.Runtime.Serialization;

namespace Rollendra.Game.Data;

/// <summary>A level's time limit and the times that earn its medals, all in seconds.</summary>
public sealed class LevelTimes
{
    private const int MedalCount = 5;
    private const float NoMedal = -1;

    public float Time;

    /// <summary>0 when there is none.</summary>
    public float SpecialTime;

    /// <summary>From bronze to special, each faster than the one before; -1 for a medal that can't be earned.</summary>
    public List<float> MedalTimes = [];

    public static LevelTimes Default => new() { Time = 30, MedalTimes = [40, 20, 10, 5] };

    [OnDeserialized]
    private void AfterReading(StreamingContext context)
    {
        // A list that was stored before already contains the special time. Adding it twice would push out a real medal.
        var needsSpecialTime = SpecialTime != 0 && !MedalTimes.Contains(SpecialTime);
        var specialTime = needsSpecialTime ? SpecialTime : NoMedal;

        // The added values fill up a list that is too short.
        var allTimes = MedalTimes.Concat([specialTime, NoMedal, NoMedal, NoMedal]);
        MedalTimes = [.. allTimes.OrderDescending().Take(MedalCount)];
    }
}

public sealed record MedalTime(MedalType Medal, float Time);
