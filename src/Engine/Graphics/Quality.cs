namespace Rollendra.Engine.Graphics;

public enum QualityLevel { Low, Medium, High }

/// <summary>The graphics quality. It adapts to the speed of the machine until <see cref="Level"/> is set.</summary>
public static class Quality
{
    private static QualityLevel level = QualityLevel.Medium;

    /// <summary>The current quality. Setting it turns <see cref="IsAutomatic"/> off.</summary>
    public static QualityLevel Level
    {
        get => level;
        set
        {
            level = value;
            IsAutomatic = false;
        }
    }

    public static bool IsAutomatic { get; set; } = true;

    internal static void Choose(QualityLevel chosen) => level = chosen;

    internal static void Reset() => (level, IsAutomatic) = (QualityLevel.Medium, true);
}
