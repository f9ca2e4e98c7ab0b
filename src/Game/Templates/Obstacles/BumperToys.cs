using Rollendra.Engine.Graphics;
using static Rollendra.Game.Templates.TemplateMaterials;
using static Rollendra.Game.Templates.ToyShapes;

namespace Rollendra.Game.Templates;

/// <summary>Models of the bumpers: thick rubber in the level's accent colour, with white caps and a dark base.</summary>
internal static class BumperToys
{
    /// <summary>Material of the rubber parts, recoloured by each level. It flashes at a hit, because "bumper" is in its name.</summary>
    public static Material Rubber { get; } = new(name: "Bumper") { Color = Accent.Color };

    public static Toy Foot { get; } = new Toy("Foot").Add(Medium, Cylinder(0.95f, 0.32f, bevel: 0.08f, segments: 28));

    public static Toy Dome { get; } = new Toy("Dome")
        .Add(Rubber, Lathe(28, Arc(new Vector2(0.5f, 0.43f), 0.28f, -80, 80, 6)))
        .Add(White, Lathe(28, new(0.63f, 0.64f), new(0.63f, 0.74f), new(0.58f, 0.84f), new(0.46f, 0.91f), new(0.28f, 0.94f)))
        .Add(Rubber, Lathe(28, new(0.3f, 0.93f), new(0.26f, 0.96f), new(0, 0.97f)));

    /// <summary>The end of a bumper rail. Its two materials are replaced with those of the rail's base and top.</summary>
    public static Toy Cap { get; } = new Toy("Cap")
        .Add(Rubber, Cylinder(0.62f, 0.56f, bevel: 0.2f, segments: 24), Vector3.Up * 0.24f)
        .Add(TemplateMaterials.Light, Ball(0.46f, segments: 20), Vector3.Up * 0.5f, size: new Vector3(1, 0.55f, 1))
        .Add(Rubber, Bead, Vector3.Up * 0.72f, size: new Vector3(0.42f, 0.12f, 0.42f));

    /// <summary>The post at each end of a straight bumper. It is scaled to the height and thickness of the bumper.</summary>
    public static Toy Post { get; } = new Toy("Post")
        .Add(Medium, Cylinder(0.8f, 0.26f, bevel: 0.08f))
        .Add(White, Lathe(20, [new(0.5f, 0.1f), new(0.5f, 0.66f), new(0.62f, 0.7f), new(0.62f, 0.8f), new(0.52f, 0.88f), new(0, 0.92f)]))
        .Add(Rubber, Bead, Vector3.Up * 0.9f, size: new Vector3(0.62f, 0.1f, 0.62f));

    /// <summary>The rubber band between two posts. One unit long, so that it can be scaled to the distance of the posts.</summary>
    public static Toy Band { get; } = new Toy("Band")
        .Add(Rubber, Cylinder(0.5f, 1, bevel: 0.01f, segments: 16), Vector3.Up * 0.42f, new Vector3(0, 0, 90), new Vector3(0.52f, 1, 1.2f));

    public static Toy BandEnd { get; } = new Toy("Band End").Add(Rubber, Torus(0.42f, 0.26f, segments: 20), Vector3.Up * 0.42f);

    public static Toy Plinth { get; } = new Toy("Plinth")
        .Add(Medium, Cylinder(0.5f, 1, bevel: 0.01f, segments: 12), Vector3.Zero, new Vector3(0, 0, 90), new Vector3(0.28f, 1, 1.5f));

    /// <summary>The ring of the trampoline, with the straps that hold the mat.</summary>
    public static Toy PadFrame { get; } = new Toy("Frame")
        .Add(Medium, Sector(0, 0.92f), Vector3.Up * 0.012f)
        .Add(Rubber, Torus(0.93f, 0.09f, segments: 28), Vector3.Up * 0.02f)
        .AddAround(14, White, Cylinder(0.045f, 0.34f, bevel: 0.02f, segments: 6), new Vector3(0, 0.04f, 0.72f), new Vector3(90, 0, 0));

    /// <summary>The mat of the trampoline. The spring below it is visible while the mat jumps up.</summary>
    public static Toy Pad { get; } = new Toy("Pad")
        .Add(Rubber, Cylinder(0.6f, 0.1f, bevel: 0.045f, segments: 24), Vector3.Up * 0.04f)
        .Add(White, Bead, Vector3.Up * 0.085f, size: new Vector3(0.5f, 0.08f, 0.5f))
        .Add(Steel, ToyParts.Coil(radius: 0.42f, length: 0.36f, turns: 3, wireRadius: 0.04f), Vector3.Down * 0.22f);
}
