using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>The names are stored in levels.</summary>
public enum ShadowCastingMode { Off, On, TwoSided, ShadowsOnly }

/// <summary>Shows something in the world with its materials.</summary>
public abstract class Renderer : Component
{
    [Stored] private Material[] sharedMaterials = [];
    private bool ownsMaterials;

    /// <summary>Its place in the list of all running renderers.</summary>
    internal int Place;

    public ShadowCastingMode ShadowCasting = ShadowCastingMode.On;
    public bool ReceiveShadows = true;

    /// <summary>The materials as they are, perhaps in use elsewhere too. The getter gives a copy of the list.</summary>
    public Material[] SharedMaterials
    {
        get => [.. sharedMaterials];
        set
        {
            sharedMaterials = [.. value];
            ownsMaterials = false;
        }
    }

    public Material? SharedMaterial
    {
        get => sharedMaterials.Length > 0 ? sharedMaterials[0] : null;
        set => SharedMaterials = value is null ? [] : [value, .. sharedMaterials.Skip(1)];
    }

    /// <summary>Materials of this renderer alone, copied on first use under their old names.</summary>
    public Material[] Materials
    {
        get
        {
            Own();
            return [.. sharedMaterials];
        }
        set => SharedMaterials = value;
    }

    public Material? Material
    {
        get
        {
            Own();
            return SharedMaterial;
        }
        set => SharedMaterial = value;
    }

    protected override void OnEnable() => VisibleWorld.Add(this);

    protected override void OnDisable() => VisibleWorld.Remove(this);

    private void Own()
    {
        if (ownsMaterials) return;
        sharedMaterials = [.. sharedMaterials.Select(material => material is null ? null! : material.Copy())];
        ownsMaterials = true;
    }

    /// <summary>For drawing: the list itself.</summary>
    internal Material[] DrawnMaterials => sharedMaterials;

    /// <summary>The box in the world that holds everything shown.</summary>
    public abstract Bounds Bounds { get; }

    /// <summary>Particles come and go, so that an object's size doesn't depend on them.</summary>
    public virtual bool ShowsParticles => false;
}

/// <summary>Holds the mesh that the renderer beside it draws.</summary>
public sealed class MeshFilter : Component
{
    [Stored] private Mesh? sharedMesh;
    private bool ownsMesh;

    public Mesh? SharedMesh
    {
        get => sharedMesh;
        set
        {
            sharedMesh = value;
            ownsMesh = false;
        }
    }

    /// <summary>A mesh of this object alone, copied on first use.</summary>
    public Mesh Mesh
    {
        get
        {
            if (ownsMesh && sharedMesh != null) return sharedMesh;
            var own = new Mesh(sharedMesh is null ? "" : sharedMesh.Name);
            if (sharedMesh is { } source)
            {
                own.Vertices = [.. source.Vertices];
                own.Normals = [.. source.Normals];
                own.Uv = [.. source.Uv];
                for (var i = 0; i < source.SubMeshCount; i++) own.SetTriangles([.. source.GetTriangles(i)], i);
                own.Bounds = source.Bounds;
            }

            sharedMesh = own;
            ownsMesh = true;
            return own;
        }
        set
        {
            sharedMesh = value;
            ownsMesh = true;
        }
    }
}

/// <summary>Draws the mesh of the filter on the same object, part i with material i.</summary>
public sealed class MeshRenderer : Renderer
{
    private MeshFilter? filter;

    /// <summary>Its share of the gathered stage, by which it is drawn; null when it is drawn for itself.</summary>
    internal StagePart? OnStage;

    /// <summary>The mesh to draw; the filter may be added later than the renderer.</summary>
    internal Mesh? Mesh
    {
        get
        {
            if (filter is not { IsAlive: true }) filter = GetComponent<MeshFilter>();
            return filter?.SharedMesh is { IsAlive: true } mesh ? mesh : null;
        }
    }

    public override Bounds Bounds
    {
        get
        {
            if (Mesh is not { } mesh) return new Bounds(Transform.Position, Vector3.Zero);
            var (center, extents, world) = (mesh.Bounds.center, mesh.Bounds.extents, Transform.ToWorld);
            var half = new Vector3(
                MathF.Abs(world.M11) * extents.x + MathF.Abs(world.M21) * extents.y + MathF.Abs(world.M31) * extents.z,
                MathF.Abs(world.M12) * extents.x + MathF.Abs(world.M22) * extents.y + MathF.Abs(world.M32) * extents.z,
                MathF.Abs(world.M13) * extents.x + MathF.Abs(world.M23) * extents.y + MathF.Abs(world.M33) * extents.z);
            return new Bounds(Transform.TransformPoint(center), half * 2);
        }
    }
}
