namespace Rollendra.Engine.Graphics;

public enum QualityLevel { Low, Medium, High }

/// <summary>How much drawing may cost. The game chooses a level to suit the machine, until somebody sets one.</summary>
public static class Quality
{
    private static QualityLevel level = QualityLevel.Medium;

    /// <summary>Setting the level ends the automatic choice; <see cref="IsAutomatic"/> switches it on again.</summary>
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
