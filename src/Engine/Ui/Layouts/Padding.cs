namespace Rollendra.Engine.Ui;

/// <summary>Room that is left free at the edges.</summary>
public readonly record struct Padding(float Left, float Top, float Right, float Bottom)
{
    public Padding(float all) : this(all, all, all, all)
    {
    }

    public Padding(float sides, float topAndBottom) : this(sides, topAndBottom, sides, topAndBottom)
    {
    }

    /// <summary>The padding at both edges together. Axis 0 is the width.</summary>
    public float Sum(int axis) => axis == 0 ? Left + Right : Top + Bottom;
}
