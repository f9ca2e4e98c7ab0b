namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Mixes a colour of red, green, blue and opacity, each from 0 to 1. Without a link the opacity is 0.</summary>
public sealed class CreateColor : NodeBase
{
    [Input] public float r;
    [Input] public float g;
    [Input] public float b;
    [Input] public float a;
    [Output] public Color color;

    public override void Run() => color = new Color(r, g, b, a);
}

/// <summary>Blends two colours: T is 0 for the first and 1 for the second.</summary>
public sealed class ColorLerp : NodeBase
{
    [Input] public Color from;
    [Input] public Color to;
    [Input] public float t;
    [Output] public Color color;

    public override void Run() => color = Color.Lerp(from, to, t);
}

/// <summary>A colour of the rainbow. From 0 to 1, T goes once round from red to red.</summary>
public sealed class HueToColor : NodeBase
{
    [Input] public float t;
    [Output] public Color color;

    public override void Run() => color = new Color(1, 0, 0).TransformHSV(t * 360, 1, 1);
}
