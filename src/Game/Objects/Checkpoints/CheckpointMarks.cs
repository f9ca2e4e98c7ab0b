using Rollendra.Engine.Graphics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>A white line across the lane, a curtain of light over it, and an arch that stands outside the rims.</summary>
public sealed class CheckpointMarks : VolumeMarks
{
    private const float LineWidth = 0.3f;
    private const float CurtainHeight = 1.4f;

    /// <summary>Distance from the lane's edge to the middle of a post: a rim of 0.5, the post's radius of 0.2, and a small gap.</summary>
    private const float PostDistance = 0.75f;
    private const float PostBottom = -0.5f;

    private static readonly Vector3 footSize = new(0.8f, 0.6f, 0.8f);

    [Stored] private MeshRenderer line = null!;
    [Stored] private MeshRenderer curtain = null!;
    [Stored] private MeshRenderer arch = null!;
    [Stored] private MeshRenderer[] feet = [];

    protected override void MakeParts()
    {
        line = AddPartWithoutShadow("Line", TemplateMaterials.Mark);
        curtain = AddPartWithoutShadow("Curtain", TemplateMaterials.Glow);
        arch = AddPart("Arch", TemplateMaterials.White);
        feet = [AddFoot(), AddFoot()];
    }

    private MeshRenderer AddFoot() => AddPart("Foot", TemplateMaterials.Medium, TemplateMaterials.Medium);

    protected override void Fit(Vector3 size)
    {
        var postX = size.x / 2 + PostDistance;
        Show(line, MeshShapes.Quad, new Vector3(0, Lift, 0), new Vector3(size.x, 1, LineWidth));
        Show(curtain, MarkMeshes.Wall(size.x / -2, size.x / 2, CurtainHeight), new Vector3(0, Lift, 0));
        Show(arch, MarkMeshes.Arch(postX, PostBottom, postTop: 1.3f, archTop: 2.8f, radius: 0.2f));
        Show(feet[0], MeshShapes.Cube, new Vector3(-postX, PostBottom + footSize.y / 2, 0), footSize);
        Show(feet[1], MeshShapes.Cube, new Vector3(postX, PostBottom + footSize.y / 2, 0), footSize);
        Glow(curtain, strength: 0.85f);
    }
}
