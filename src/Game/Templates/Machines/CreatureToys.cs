/*
 * Composes the models from lathed profiles, balls, sectors and other simple shapes. Each property
 * builds its toy when it is first read and then keeps returning that same instance, so a change
 * made to a returned toy would show up for every later reader. Profile points are (radius, height)
 * pairs.
 */
using Rollendra.Engine.Graphics;
using static Rollendra.Game.Templates.TemplateMaterials;
using static Rollendra.Game.Templates.ToyShapes;

namespace Rollendra.Game.Templates;

/// <summary>Models of slimes and vacuums. Their origin is on the floor, and they look along z.</summary>
internal static class CreatureToys
{
    /// <summary>
    /// Outer edge of the puddle's main lobes. A lobe of radius 0.45 is centred at 1.1 - 0.45 =
    /// 0.65, so its rim ends at 1.1. Only the three small drops lie beyond it, from 1.11 to 1.39.
    /// </summary>
    public const float StainRadius = 1.1f;

    public static Toy SlimeBody => field ??= new Toy("Jelly")
        .Add(Slime, Lathe(
            24, new(0, 0), new(0.66f, 0), new(0.8f, 0.1f), new(0.83f, 0.28f), new(0.76f, 0.55f), new(0.58f, 0.82f), new(0.32f, 1.02f),
            new(0.13f, 1.16f), new(0.05f, 1.32f), new(0, 1.35f)))
        .AddAround(7, Slime, Ball(0.2f, 10), new(0, 0.12f, 0.72f), firstAngle: 25)
        .AddEyes(new(0.27f, 0.88f, 0.42f), size: 0.46f)
        .Add(Iron, Bead, new(0, 0.5f, 0.71f), new Vector3(-20, 0, 0), new(0.46f, 0.22f, 0.2f));

    public static Toy Stain => field ??= new Toy("Puddle")
        .Add(Slime, Blob(0.8f))
        .AddAround(3, Slime, Blob(0.45f), new(0, 0, StainRadius - 0.45f))
        .AddAround(2, Slime, Blob(0.3f), new(0, 0, StainRadius - 0.3f), firstAngle: 65)
        .AddAround(3, Slime, Blob(0.14f), new(0, 0, StainRadius + 0.15f), firstAngle: 40)
        .Add(Slime, Ball(0.13f, 10), new(0.2f, 0.08f, -0.1f));

    /// <summary>A ribbed hose with red lips, teeth and eyes, which opens upwards.</summary>
    public static Toy Vacuum => field ??= MakeVacuum();

    /// <summary>The grating in the floor through which the vacuum rises.</summary>
    public static Toy Hatch => field ??= new Toy("Hatch")
        .Add(Iron, Sector(0, 1.08f))
        .AddAround(8, Hazard, Sector(1.08f, 1.3f, 22.5f))
        .AddAround(8, White, Sector(1.08f, 1.3f, 22.5f), firstAngle: 22.5f)
        .AddAround(4, Steel, Sector(0.72f, 0.84f, 70), new(0, 0.008f, 0))
        .AddAround(4, Steel, Sector(0.38f, 0.5f, 60), new(0, 0.008f, 0), firstAngle: 45);

    /// <summary>
    /// The profile runs from the rim on the floor to a top 0.09 high and has no underside. The
    /// radius must exceed 0.09, or the third point would cross the axis; the smallest one used,
    /// 0.14, leaves 0.05.
    /// </summary>
    private static Mesh Blob(float radius) =>
        Lathe(14, new(radius, 0), new(radius - 0.025f, 0.05f), new(radius - 0.09f, 0.08f), new(0, 0.09f));

    private static Toy MakeVacuum()
    {
        var hose = Lathe(24, new(0, -1.2f), new(0.55f, -1.15f), new(0.62f, 0.4f), new(0.72f, 0.7f), new(1, 1.05f));
        // Continues where the hose ends, at height 1.05, and runs inwards and down to the axis,
        // which closes the mouth 0.45 below its rim. The lips cover the narrow gap between the
        // radii 0.95 and 1.
        var throat = Lathe(24, new(0.95f, 1.05f), new(0.5f, 0.7f), new(0, 0.6f));
        var throatPaint = new Material(Material.Unlit, "Throat") { Color = Color.Rgb(0x14101A) };
        var lips = Torus(1, 0.15f, 28);
        var tooth = Spike(0.15f, 0.46f);
        var eyeStalk = Cylinder(0.09f, 0.9f, 0.03f, 8);
        var eyebrow = Box(0.62f, 0.14f, 0.26f, 0.06f);
        var rib = Torus(0.64f, 0.1f, 20);
        var vacuum = new Toy("Vacuum")
            .Add(Iron, hose)
            .Add(throatPaint, throat)
            .Add(Hazard, lips, new(0, 1.05f, 0))
            .AddAround(10, White, tooth, new(0, 1.02f, 0.92f), new(-72, 0, 0))
            .AddPair(Iron, eyeStalk, new(0.36f, 1.25f, -0.98f), new(-8, 0, -8))
            .AddEyes(new(0.43f, 1.75f, -1.02f), size: 0.6f)
            .AddPair(Hazard, eyebrow, new(0.43f, 2.06f, -1.06f), new(0, 0, 22));
        // The ribs sit at 0.36, 0.1, -0.16, -0.42 and -0.68, steel first and last. The lower three
        // are below the origin, like most of the hose.
        for (var i = 0; i < 5; i++) vacuum.Add(i % 2 == 0 ? Steel : Iron, rib, new(0, 0.36f - 0.26f * i, 0));
        return vacuum;
    }
}
