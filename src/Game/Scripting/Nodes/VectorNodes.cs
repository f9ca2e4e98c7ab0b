namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Makes a flat vector of two numbers.</summary>
public sealed class NewVector2 : NodeBase
{
    [Input] public float x;
    [Input] public float y;
    [Output] public Vector2 result;

    public override void Run() => result = new Vector2(x, y);
}

/// <summary>Makes a vector of three numbers: X points right, Y up and Z forward.</summary>
public sealed class NewVector3 : NodeBase
{
    [Input] public float x;
    [Input] public float y;
    [Input] public float z;
    [Output] public Vector3 result;

    public override void Run() => result = new Vector3(x, y, z);
}

/// <summary>Adds two vectors.</summary>
public sealed class AddVector3 : NodeBase
{
    [Input] public Vector3 a;
    [Input] public Vector3 b;
    [Output] public Vector3 result;

    public override void Run() => result = a + b;
}

/// <summary>Subtracts B from A. The result leads from B to A.</summary>
public sealed class SubstractVector3 : NodeBase
{
    [Input] public Vector3 a;
    [Input] public Vector3 b;
    [Output] public Vector3 result;

    public override void Run() => result = a - b;
}

/// <summary>Makes a vector longer or shorter by a factor.</summary>
public sealed class MultiplyVector3 : NodeBase
{
    [Input] public Vector3 vector;
    [Input] public float value;
    [Output] public Vector3 result;

    public override void Run() => result = vector * value;
}

/// <summary>The dot product: positive when two vectors point the same way, 0 at a right angle, negative when they are opposed.</summary>
public sealed class DotVector3 : NodeBase
{
    [Input] public Vector3 a;
    [Input] public Vector3 b;
    [Output] public float result;

    public override void Run() => result = Vector3.Dot(a, b);
}

/// <summary>A point on the line from A to B: it's A if T is 0 or less, and B if T is 1 or more.</summary>
public sealed class Vector3Lerp : NodeBase
{
    [Input] public Vector3 a;
    [Input] public Vector3 b;
    [Input] public float t;
    [Output] public Vector3 result;

    public override void Run() => result = Vector3.Lerp(a, b, t);
}

/// <summary>The distance between two points.</summary>
public sealed class Vector3Distance : NodeBase
{
    [Input] public Vector3 from;
    [Input] public Vector3 to;
    [Output] public float distance;

    public override void Run() => distance = (to - from).Length;
}

/// <summary>The distance between two points of a plane.</summary>
public sealed class Vector2Distance : NodeBase
{
    [Input] public Vector2 from;
    [Input] public Vector2 to;
    [Output] public float distance;

    public override void Run() => distance = (to - from).Length;
}

/// <summary>Takes a vector apart into its three numbers.</summary>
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

/// <summary>Lays a flat vector on the ground: its Y becomes Z, and the height is 0.</summary>
public sealed class ToXZ : NodeBase
{
    [Input] public Vector2 from;
    [Output] public Vector3 to;

    public override void Run() => to = from.ToXZ();
}

/// <summary>A vector as seen from above: X and Z without the height.</summary>
public sealed class FromXZ : NodeBase
{
    [Input] public Vector3 from;
    [Output] public Vector2 to;

    public override void Run() => to = from.FromXZ();
}
