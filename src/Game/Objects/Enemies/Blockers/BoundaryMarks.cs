using Rollendra.Engine.Graphics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>Draws a line on the floor that shows the area in which a fenced enemy moves.</summary>
public sealed class BoundaryMarks : VolumeMarks
{
    [Stored] private MeshRenderer line = null!;

    protected override void MakeParts() => line = AddPartWithoutShadow("Line", TemplateMaterials.Medium);

    protected override void Fit(Vector3 size) =>
        Show(line, MarkMeshes.Plate(size.x, size.z, round: 0.4f, border: 0.08f).Border, new Vector3(0, Lift, 0));
}
