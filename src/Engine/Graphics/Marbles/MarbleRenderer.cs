using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

public enum MarbleLook
{
    /// <summary>Clear, with two twisted ribbons inside. It throws coloured light into its shadow.</summary>
    Glass,

    /// <summary>Coloured and polished, with fine grooves and a ring of the second colour.</summary>
    Metal,

    /// <summary>Dull, with moulded grooves.</summary>
    Rubber,

    /// <summary>Two shells of toy plastic and a band of the second colour with dots.</summary>
    Plastic,

    /// <summary>Hardly there.</summary>
    Ghost,

    /// <summary>Sewn together, with patches of the second colour.</summary>
    Football,

    /// <summary>Stripes in all colours, with lines of the second colour between them.</summary>
    Rainbow,

    /// <summary>Covered with little mirrors.</summary>
    Mirrors,
}

/// <summary>Shows a marble as a true sphere whose pattern rolls with the object. If the object is squashed, so is the marble.</summary>
public sealed class MarbleRenderer : Renderer
{
    public MarbleLook Look;
    public Color SecondColor = Color.Rgb(0xF6F6F4);

    /// <summary>In the object's own space, where ball colliders have a radius of 1 too.</summary>
    public float Radius = 1;

    /// <summary>How wide bands, rings and grooves are; 1 by default.</summary>
    public float Band = 1;

    /// <summary>How far the ribbons in glass turn over one radius.</summary>
    public float Twist = 1.6f;

    /// <summary>Dots round a plastic marble's band; 0 for none.</summary>
    public int Dots = 5;

    /// <summary>Gives the marble a material, which holds its colour and lets it fade.</summary>
    public MarbleRenderer() => SharedMaterial = new Material(name: "Marble");

    /// <summary>The colour of the marble's material, so that marbles are tinted and faded like everything else.</summary>
    public Color Color
    {
        get => SharedMaterial!.Color;
        set => Material!.Color = value;
    }

    public override Bounds Bounds
    {
        get
        {
            // A squashed sphere reaches as far along an axis of the world as the matrix column of that axis is long.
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
