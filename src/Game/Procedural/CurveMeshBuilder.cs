using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>
/// Builds a mesh by sweeping a profile (the cross-section) along a path: the surface itself, one below it, strips down both sides and
/// caps at both ends.
/// </summary>
public sealed partial class CurveMeshBuilder
{
    public BezierCurve Curve { get; set; } = BezierCurve.CreateCircleXz(1);

    /// <summary>Steps along the path (x) and across the profile (y).</summary>
    public Vector2 Segments { get; set; } = new(12, 1);

    public Vector2 TopUvScale { get; set; } = Vector2.One;
    public Vector2 BottomUvScale { get; set; } = Vector2.One;
    public Vector2 LeftUvScale { get; set; } = Vector2.One;
    public Vector2 RightUvScale { get; set; } = Vector2.One;
    public Vector2 FrontUvScale { get; set; } = Vector2.One;
    public Vector2 BackUvScale { get; set; } = Vector2.One;

    public Vector2 UvScale
    {
        set => TopUvScale = BottomUvScale = LeftUvScale = RightUvScale = FrontUvScale = BackUvScale = value;
    }

    /// <summary>Moves the profile sideways (x) and up (y).</summary>
    public Vector2 CurveSideOffset { get; set; }

    /// <summary>Rolls the profile about the path, in degrees.</summary>
    public float CurveRotateAngle { get; set; }

    /// <summary>Scales the roll along the path: the height (y) of this curve is the factor.</summary>
    public BezierCurve? CurveRotateAngleFalloff { get; set; }

    /// <summary>Sides and bottom go straight down even where the profile is rolled.</summary>
    public bool ExtendDown { get; set; }

    /// <summary>Keeps the profile upright where the path turns back. Otherwise it goes on upside down, as in a loop.</summary>
    internal bool KeepUpright { get; set; }

    public float Thickness { get; set; } = 1;

    public BezierCurve ProfileCurve { get; set; } =
        new([new BezierPoint(new Vector3(0.5f, 0, 0)), new BezierPoint(new Vector3(-0.5f, 0, 0))]);

    /// <summary>Stretches the profile after points have been spread evenly along it.</summary>
    internal Vector2 ProfileScale { get; set; } = Vector2.One;

    /// <summary>Scales the profile along the path: the height (y) of this curve is the factor.</summary>
    public BezierCurve? ProfileFalloffCurve { get; set; }

    public bool FalloffX { get; set; } = true;
    public bool FalloffY { get; set; } = true;
    public bool FalloffZ { get; set; } = true;

    /// <summary>Where on the path the mesh begins (x) and ends (y), as fractions of the path's length.</summary>
    public Vector2 CurveOffset { get; set; } = new(0, 1);

    public bool RenderTop { get; set; } = true;
    public bool RenderBottom { get; set; }
    public bool RenderLeft { get; set; }
    public bool RenderRight { get; set; }
    public bool RenderFront { get; set; }
    public bool RenderBack { get; set; }

    public bool SmoothWidth { get; set; } = true;
    public bool SmoothHeight { get; set; } = true;

    /// <summary>Joins the end of the mesh to its start, for closed paths.</summary>
    public bool WrapWidth { get; set; }

    /// <summary>Joins both edges of the profile, for closed profiles.</summary>
    public bool WrapHeight { get; set; }

    /// <summary>Adds lids to both ends of the path. Only for closed profiles, which make a pipe.</summary>
    public bool CloseEnds { get; set; }

    /// <summary>Makes a single submesh instead of one for top and bottom and one for the sides.</summary>
    public bool MergeAllMeshes { get; set; }

    /// <summary>Makes the normals point away from the middle of the profile, for pipes. Otherwise they follow from the triangles.</summary>
    public bool GenerateNormals { get; set; }

    public bool UseUvsOnSides { get; set; }

    /// <summary>Makes the faces that an author has chosen, and no others.</summary>
    public CurveMeshBuilder WithSides(Options sides)
    {
        RenderTop = sides.HasOption("Top");
        RenderBottom = sides.HasOption("Bottom");
        RenderLeft = sides.HasOption("Left");
        RenderRight = sides.HasOption("Right");
        RenderFront = sides.HasOption("Front");
        RenderBack = sides.HasOption("Back");
        return this;
    }

    public Mesh Build() => BuildWithAnchors().Mesh;

    /// <summary>Builds the mesh, and also returns the steps of the path along which it was built.</summary>
    public (Mesh Mesh, CurveAnchor[] Anchors) BuildWithAnchors()
    {
        var anchors = GetAnchors();
        if (anchors.Length == 0 || ProfileCurve.pointCount == 0)
        {
            var withoutFaces = MeshParts.AsSubMeshes(new Mesh(), new Mesh());
            return (withoutFaces, anchors);
        }

        var frames = Array.ConvertAll(anchors, anchor => new Frame(anchor));
        var points = SweepProfile(anchors, frames);
        var toBottom = Array.ConvertAll(frames, frame => (ExtendDown ? Vector3.Down : -frame.Up) * Thickness);

        var surfaces = MakeSurfaces(points, toBottom, frames, anchors).ToArray();
        var sides = MakeSides(points, toBottom, anchors).ToArray();
        var mesh = MergeAllMeshes
            ? MeshParts.Merge([.. sides, .. surfaces])
            : MeshParts.AsSubMeshes(MeshParts.Merge(surfaces), MeshParts.Merge(sides));
        return (mesh, anchors);
    }
}
