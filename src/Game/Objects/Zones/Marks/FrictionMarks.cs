using Rollendra.Engine.Graphics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>A polished plate on the floor of a friction zone.</summary>
public sealed class FrictionMarks : VolumeMarks
{
    [Stored] private MeshRenderer plate = null!;
    [Stored] private MeshRenderer border = null!;

    protected override void MakeParts()
    {
        plate = AddPartWithoutShadow("Plate", TemplateMaterials.Ice);
        border = AddPartWithoutShadow("Border", TemplateMaterials.Mark);
    }

    protected override void Fit(Vector3 size)
    {
        var (inside, edge) = MarkMeshes.Plate(size.x, size.z, round: 0.5f, border: 0.12f);

        // The plate lies below speed strips, other marks and the borders of other plates, because all these may overlap it.
        Show(plate, inside, new Vector3(0, Lift / 4, 0));
        Show(border, edge, new Vector3(0, Lift / 2, 0));
    }
}
