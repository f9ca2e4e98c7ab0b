/*
 * Creates three parts once in MakeParts, which must run before Fit; the base class then calls Fit
 * on load and after scale or material changes to rebuild their meshes.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>Two rings on the goal's floor, and light that rises from them.</summary>
public sealed class FinishMarks : VolumeMarks
{
    private const float MaxRadius = 1.8f;

    [Stored] private MeshRenderer outer = null!;
    [Stored] private MeshRenderer inner = null!;
    [Stored] private MeshRenderer light = null!;

    protected override void MakeParts()
    {
        outer = AddPartWithoutShadow("Outer Ring", TemplateMaterials.Mark);
        inner = AddPartWithoutShadow("Inner Ring", TemplateMaterials.Accent);
        light = AddPartWithoutShadow("Light", TemplateMaterials.Glow);
    }

    protected override void Fit(Vector3 size)
    {
        // Up to a shorter side of 4, a twentieth of it stays free at each edge: 2 by 3 gives 0.9.
        var radius = MathF.Min(MathF.Min(size.x, size.z) * 0.45f, MaxRadius);
        Show(outer, MarkMeshes.Ring(radius * 0.86f, radius), new Vector3(0, Lift, 0));
        // Ends at 0.81, short of the outer ring's 0.86, because both lie at the same height and
        // would otherwise overlap.
        Show(inner, MarkMeshes.Ring(radius * 0.67f, radius * 0.81f), new Vector3(0, Lift, 0));
        Show(light, MarkMeshes.Column(radius, height: 1.8f), new Vector3(0, Lift, 0));
        Glow(light, strength: 0.35f);
    }
}
