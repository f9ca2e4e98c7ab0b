using Rollendra.Game.Race;
using EaseType = Rollendra.Engine.Maths.Ease;

namespace Rollendra.Game.Scripting.Nodes;

public sealed class Add : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public float result;

    public override void Run() => result = a + b;
}

public sealed class Substract : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public float result;

    public override void Run() => result = a - b;
}

public sealed class Multiply : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public float result;

    public override void Run() => result = a * b;
}

/// <summary>Division by zero isn't an error: it returns infinity or NaN.</summary>
public sealed class Divide : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public float result;

    public override void Run() => result = a / b;
}

/// <summary>Sine of an angle in turns: 1 is 360 degrees.</summary>
public sealed class Sin : NodeBase
{
    [Input] public float t;
    [Output] public float result;

    public override void Run() => result = MathF.Sin(t * MathF.PI * 2);
}

/// <summary>Cosine of an angle in turns: 1 is 360 degrees.</summary>
public sealed class Cos : NodeBase
{
    [Input] public float t;
    [Output] public float result;

    public override void Run() => result = MathF.Cos(t * MathF.PI * 2);
}

/// <summary>Tangent of an angle in turns: 1 is 360 degrees.</summary>
public sealed class Tan : NodeBase
{
    [Input] public float t;
    [Output] public float result;

    public override void Run() => result = MathF.Tan(t * MathF.PI * 2);
}

/// <summary>Returns the angle in radians. The inputs of Sin, Cos and Tan are in turns instead.</summary>
public sealed class Atan2 : NodeBase
{
    [Input] public float y;
    [Input] public float x;
    [Output] public float result;

    public override void Run() => result = MathF.Atan2(y, x);
}

/// <summary>Interpolates linearly. T is clamped to the range from 0 to 1.</summary>
public sealed class Lerp : NodeBase
{
    [Input] public float from;
    [Input] public float to;
    [Input] public float t;
    [Output] public float value;

    public override void Run() => value = from + (to - from) * Math.Clamp(t, 0, 1);
}

/// <summary>Returns the relative position of a value in a range: 0 at its start and 1 at its end. The result is clamped.</summary>
public sealed class InverseLerp : NodeBase
{
    [Input] public float from;
    [Input] public float to;
    [Input] public float value;
    [Output] public float t;

    public override void Run() => t = from == to ? 0 : Math.Clamp(Utils.InverseLerp(from, to, value), 0, 1);
}

public sealed class Clamp01 : NodeBase
{
    [Input] public float value;
    [Output] public float clamped;

    public override void Run() => clamped = Math.Clamp(value, 0, 1);
}

public sealed class OneMinus : NodeBase
{
    [Input] public float value;
    [Output] public float oneMinus;

    public override void Run() => oneMinus = 1 - value;
}

public sealed class Negate : NodeBase
{
    [Input] public float value;
    [Output] public float output;

    public override void Run() => output = -value;
}

/// <summary>Applies an easing curve. T isn't clamped to the range from 0 to 1.</summary>
public sealed class Ease : NodeBase
{
    [Input] public EaseType easeType;
    [Input] public float t;
    [Output] public float value;

    public override void Run() => value = easeType.EvaluateUnclamped(t, overshoot: 0);
}

/// <summary>Random number from 0 to 1, both included. It isn't seeded, so every race gets different numbers.</summary>
public sealed class Random : NodeBase
{
    [Output] public float random;

    public override void Run()
    {
        // A float has 24 significant bits. With more steps, some results would be rounded.
        const int steps = 1 << 24;
        random = System.Random.Shared.Next(steps + 1) / (float)steps;
    }
}

/// <summary>Seconds since the level started, not counting pauses.</summary>
public sealed class Time : NodeBase
{
    private GameManager? level;

    [Output] public float time;

    public override void Run()
    {
        level ??= GameManager.Instance ?? throw new InvalidOperationException("No level is being played.");

        // Start triggers can run just before the level starts.
        time = level.Loaded ? level.Time : 0;
    }
}
