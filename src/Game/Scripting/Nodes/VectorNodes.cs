namespace Rollendra.Game.Scripting.Nodes;

public sealed class NewVector2 : NodeBase
{
    [Input] public float x;
    [Input] public float y;
    [Output] public Vector2 result;

    public override void Run() => result = new Vector2(x, y);
}

/// <summary>Creates a vector. X points to the right, Y up and Z forward.</summary>
public sealed class NewVector3 : NodeBase
{
    [Input] public float x;
    [Input] public float y;
    [Input] public float z;
    [Output] public Vector3 result;

    public override void Run() => result = new Vector3(x, y, z);
}

public sealed class AddVector3 : NodeBase
{
    [Input] public Vector3 a;
    [Input] public Vector3 b;
    [Output] public Vector3 result;

    public override void Run() => result = a + b;
}

/// <summary>Returns the vector from B to A.</summary>
public sealed class SubstractVector3 : NodeBase
{
    [Input] public Vector3 a;
    [Input] public Vector3 b;
    [Output] public Vector3 result;

    public override void Run() => result = a - b;
}

public sealed class MultiplyVector3 : NodeBase
{
    [Input] public Vector3 vector;
    [Input] public float value;
    [Output] public Vector3 result;

    public override void Run() => result = vector * value;
}

public sealed class DotVector3 : NodeBase
{
    [Input] public Vector3 a;
    [Input] public Vector3 b;
    [Output] public float result;

    public override void Run() => result = Vector3.Dot(a, b);
}

/// <summary>Interpolates linearly. T is clamped to the range from 0 to 1.</summary>
public sealed class Vector3Lerp : NodeBase
{
    [Input] public Vector3 a;
    [Input] public Vector3 b;
    [Input] public float t;
    [Output] public Vector3 result;

    public override void Run() => result = Vector3.Lerp(a, b, t);
}

public sealed class Vector3Distance : NodeBase
{
    [Input] public Vector3 from;
    [Input] public Vector3 to;
    [Output] public float distance;

    public override void Run() => distance = (to - from).Length;
}

public sealed class Vector2Distance : NodeBase
{
    [Input] public Vector2 from;
    [Input] public Vector2 to;
    [Output] public float distance;

    public override void Run() => distance = (to - from).Length;
}

/// <summary>Splits a vector into its components.</summary>
public sealed class Vector3Properties : NodeBase
{
    [Input] public Vector3 input;
    [Output] public float x;
    [Output] public float y;
    [Output] public float z;

    public override void Run()
    {
        x = input.x;
        y = input.y;
        z = input.z;
    }
}

/// <summary>Converts a 2D position on the ground to 3D: Y becomes Z, and the height is 0.</summary>
public sealed class ToXZ : NodeBase
{
    [Input] public Vector2 from;
    [Output] public Vector3 to;

    public override void Run() => to = from.ToXZ();
}

/// <summary>Converts a 3D position to 2D, as seen from above: Z becomes Y, and the height is removed.</summary>
public sealed class FromXZ : NodeBase
{
    [Input] public Vector3 from;
    [Output] public Vector2 to;

    public override void Run() => to = from.FromXZ();
}
