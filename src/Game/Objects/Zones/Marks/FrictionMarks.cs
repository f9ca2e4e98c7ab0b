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
        plate = AddLight("Plate", TemplateMaterials.Ice);
        border = AddLight("Border", TemplateMaterials.Mark);
    }

    protected override void Fit(Vector3 size)
    {
        var (inside, edge) = MarkMeshes.Plate(size.x, size.z, round: 0.5f, border: 0.12f);

        // Below speed strips and other marks, which may lie on it, and so may the border of another one.
        Show(plate, inside, new Vector3(0, Lift / 4, 0));
        Show(border, edge, new Vector3(0, Lift / 2, 0));
    }
}
