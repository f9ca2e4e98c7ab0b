using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Inspector;

/// <summary>What the author enters to make a circle.</summary>
public sealed class CircleSettings
{
    /// <summary>Quarter turns from the first point to the last.</summary>
    [ConfigType] public int Quandrants { get; set; } = 3;

    [ConfigType] public float Radius { get; set; } = 1;

    [ConfigType] public bool Reverse { get; set; }

    [ConfigType] public bool Closed { get; set; } = true;
}
