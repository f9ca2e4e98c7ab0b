namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Creates a colour. Its channels range from 0 to 1. Alpha is 0 by default, which is transparent.</summary>
public sealed class CreateColor : NodeBase
{
    [Input] public float r;
    [Input] public float g;
    [Input] public float b;
    [Input] public float a;
    [Output] public Color color;

    public override void Run() => color = new Color(r, g, b, a);
}

public sealed class ColorLerp : NodeBase
{
    [Input] public Color from;
    [Input] public Color to;
    [Input] public float t;
    [Output] public Color color;

    public override void Run() => color = Color.Lerp(from, to, t);
}

/// <summary>Returns a saturated colour with the given hue. The range from 0 to 1 is the full colour circle, starting at red.</summary>
public sealed class HueToColor : NodeBase
{
    [Input] public float t;
    [Output] public Color color;

    public override void Run() => color = new Color(1, 0, 0).TransformHSV(t * 360, 1, 1);
}
