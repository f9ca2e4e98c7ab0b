using Rollendra.Engine.Physics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>The rubber band of a corner bumper and its two posts, which stay round however long it is made.</summary>
public sealed class CornerBumperMarks : VolumeMarks
{
    /// <summary>Maximum thickness as a fraction of the length. Without it, the posts of a short bumper would overlap.</summary>
    private const float MaxThicknessFraction = 0.35f;
    private const float CoreFraction = 0.7f;

    /// <summary>The solid part, and the trigger round it that reflects balls. Both are set by the template.</summary>
    public BoxCollider core = null!;
    public BoxCollider volume = null!;

    /// <summary>The parts that are stretched to the length of the bumper.</summary>
    [Stored] private Transform[] spans = [];
    [Stored] private Transform[] posts = [];

    protected override void MakeParts()
    {
        var twang = ToyParts.AddJiggle(MarksParent, swell: new Vector3(0, -0.15f, 0.7f));
        spans = [BumperToys.Band.CreateMoving(twang.Transform), BumperToys.Plinth.CreateStatic(MarksParent).Transform];
        posts = [BumperToys.Post.CreateStatic(MarksParent).Transform, BumperToys.Post.CreateStatic(MarksParent).Transform];
        foreach (var post in posts) BumperToys.BandEnd.CreateStatic(post);
    }

    /// <summary>Makes the band as long as the bumper, and puts a post at each end.</summary>
    protected override void Fit(Vector3 size)
    {
        var thickness = MathF.Min(size.z, size.x * MaxThicknessFraction);
        var length = size.x - thickness;
        foreach (var span in spans) span.LocalScale = new Vector3(length, size.y, thickness);

        // The colliders are scaled with the bumper, so their thickness is given as a fraction of its size.
        volume.Size = volume.Size.SetZ(size.z > 0 ? thickness / size.z : 0);
        core.Size = core.Size.SetZ(volume.Size.z * CoreFraction);
        posts[0].LocalPosition = Vector3.Right * (-0.5f * length);
        posts[1].LocalPosition = Vector3.Right * (0.5f * length);
        foreach (var post in posts) post.LocalScale = new Vector3(thickness, size.y, thickness);
    }
}
