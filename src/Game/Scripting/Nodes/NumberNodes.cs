using Rollendra.Game.Race;
using EaseType = Rollendra.Engine.Maths.Ease;

namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Adds A and B.</summary>
public sealed class Add : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public float result;

    public override void Run() => result = a + b;
}

/// <summary>Takes B away from A.</summary>
public sealed class Substract : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public float result;

    public override void Run() => result = a - b;
}

/// <summary>Multiplies A by B.</summary>
public sealed class Multiply : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public float result;

    public override void Run() => result = a * b;
}

/// <summary>Divides A by B. Dividing by zero gives infinity.</summary>
public sealed class Divide : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public float result;

    public override void Run() => result = a / b;
}

/// <summary>A wave between -1 and 1 that begins at 0. T counts whole turns: 0.25 gives 1.</summary>
public sealed class Sin : NodeBase
{
    [Input] public float t;
    [Output] public float result;

    public override void Run() => result = MathF.Sin(t * MathF.PI * 2);
}

/// <summary>A wave between -1 and 1 that begins at 1. T counts whole turns: 0.5 gives -1.</summary>
public sealed class Cos : NodeBase
{
    [Input] public float t;
    [Output] public float result;

    public override void Run() => result = MathF.Cos(t * MathF.PI * 2);
}

/// <summary>The tangent. T counts whole turns: 0.125 gives 1.</summary>
public sealed class Tan : NodeBase
{
    [Input] public float t;
    [Output] public float result;

    public override void Run() => result = MathF.Tan(t * MathF.PI * 2);
}

/// <summary>The angle of the point (X, Y) in radians, from -3.14 to 3.14.</summary>
public sealed class Atan2 : NodeBase
{
    [Input] public float y;
    [Input] public float x;
    [Output] public float result;

    public override void Run() => result = MathF.Atan2(y, x);
}

/// <summary>A number between From and To: it's From if T is 0 or less, and To if T is 1 or more.</summary>
public sealed class Lerp : NodeBase
{
    [Input] public float from;
    [Input] public float to;
    [Input] public float t;
    [Output] public float value;

    public override void Run() => value = from + (to - from) * Math.Clamp(t, 0, 1);
}

/// <summary>Tells where Value lies between From and To. The result is 0 at From or before it, and 1 at To or beyond.</summary>
public sealed class InverseLerp : NodeBase
{
    [Input] public float from;
    [Input] public float to;
    [Input] public float value;
    [Output] public float t;

    public override void Run() => t = from == to ? 0 : Math.Clamp(Utils.InverseLerp(from, to, value), 0, 1);
}

/// <summary>Keeps a number between 0 and 1.</summary>
public sealed class Clamp01 : NodeBase
{
    [Input] public float value;
    [Output] public float clamped;

    public override void Run() => clamped = Math.Clamp(value, 0, 1);
}

/// <summary>Subtracts a number from 1, so that a change from 0 to 1 becomes one from 1 to 0.</summary>
public sealed class OneMinus : NodeBase
{
    [Input] public float value;
    [Output] public float oneMinus;

    public override void Run() => oneMinus = 1 - value;
}

/// <summary>Changes the sign of a number.</summary>
public sealed class Negate : NodeBase
{
    [Input] public float value;
    [Output] public float output;

    public override void Run() => output = -value;
}

/// <summary>Applies an easing curve, so that an even change from 0 to 1 speeds up or slows down. T may also lie outside 0 to 1.</summary>
public sealed class Ease : NodeBase
{
    [Input] public EaseType easeType;
    [Input] public float t;
    [Output] public float value;

    public override void Run() => value = easeType.EvaluateUnclamped(t, overshoot: 0);
}

/// <summary>A random number from 0 to 1. Each step that uses the node gets a new one, and no two races have the same numbers.</summary>
public sealed class Random : NodeBase
{
    [Output] public float random;

    public override void Run()
    {
        // A float has 24 binary digits. With more steps, some numbers would be rounded.
        const int steps = 1 << 24;
        random = System.Random.Shared.Next(steps + 1) / (float)steps;
    }
}

/// <summary>The seconds since the level began. They stand still in the pause.</summary>
public sealed class Time : NodeBase
{
    private GameManager? level;

    [Output] public float time;

    public override void Run()
    {
        level ??= GameManager.Instance ?? throw new InvalidOperationException("No level is being played.");

        // Blocks start a moment before their level does.
        time = level.Loaded ? level.Time : 0;
    }
}
