using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

public enum MarbleLook
{
    /// <summary>Clear, with two twisted ribbons inside. Its shadow contains coloured light.</summary>
    Glass,

    /// <summary>Coloured and polished, with fine grooves and a ring of the second colour.</summary>
    Metal,

    /// <summary>Dull, with moulded grooves.</summary>
    Rubber,

    /// <summary>Two shells of toy plastic and a band of the second colour with dots.</summary>
    Plastic,

    /// <summary>Almost invisible.</summary>
    Ghost,

    /// <summary>Sewn together, with patches of the second colour.</summary>
    Football,

    /// <summary>Stripes in all colours, with lines of the second colour between them.</summary>
    Rainbow,

    /// <summary>Covered with little mirrors.</summary>
    Mirrors,
}

/// <summary>Draws a marble as a perfect sphere instead of a mesh. It rotates and scales with its object.</summary>
public sealed class MarbleRenderer : Renderer
{
    public MarbleLook Look;
    public Color SecondColor = Color.Rgb(0xF6F6F4);

    /// <summary>In local space. The default is the radius of the marble's collider.</summary>
    public float Radius = 1;

    /// <summary>A factor for the width of bands, rings and grooves.</summary>
    public float Band = 1;

    /// <summary>How far the ribbons inside a glass marble are twisted, in radians per marble radius.</summary>
    public float Twist = 1.6f;

    /// <summary>The number of dots on the band of a plastic marble.</summary>
    public int Dots = 5;

    public MarbleRenderer() => SharedMaterial = new Material(name: "Marble");

    /// <summary>The main colour. It is stored in the material, so that marbles can be tinted and faded like all other objects.</summary>
    public Color Color
    {
        get => SharedMaterial!.Color;
        set => Material!.Color = value;
    }

    public override Bounds Bounds
    {
        get
        {
            // Half the size of an ellipsoid along a world axis is the length of that axis's column in the matrix.
            var toWorld = Transform.ToWorld;
            var reach = new Vector3(
                MathF.Sqrt(toWorld.M11 * toWorld.M11 + toWorld.M21 * toWorld.M21 + toWorld.M31 * toWorld.M31),
                MathF.Sqrt(toWorld.M12 * toWorld.M12 + toWorld.M22 * toWorld.M22 + toWorld.M32 * toWorld.M32),
                MathF.Sqrt(toWorld.M13 * toWorld.M13 + toWorld.M23 * toWorld.M23 + toWorld.M33 * toWorld.M33)) * Radius;
            return new Bounds(Transform.Position, reach * 2);
        }
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        VisibleWorld.Marbles.Add(this);
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        VisibleWorld.Marbles.Remove(this);
    }
}
