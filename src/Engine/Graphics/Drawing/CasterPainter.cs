using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws objects outside the stage (a level's static geometry) into shadow maps.</summary>
internal sealed class CasterPainter(GL gl, MeshStore meshes, LooseMeshes loose) : IDisposable
{
    private readonly uint instances = gl.GenBuffer();
    private readonly List<Caster> casters = [];
    private readonly Overdraw overdraw = new();
    private InstanceData[] poses = new InstanceData[32];

    private readonly record struct Caster(GpuMesh Mesh, MeshRenderer Renderer, Bounds Bounds, Sides Sides);

    /// <summary>The sides of the triangles that are drawn. In a mirrored object, front faces have the opposite winding order.</summary>
    private enum Sides { Front, MirroredFront, Both }

    /// <summary>Finds all objects that cast a shadow into a map.</summary>
    /// <param name="map">The volume that the shadow map covers.</param>
    public void Collect(uint mask, in Frustum map)
    {
        casters.Clear();
        overdraw.Begin(map);
        foreach (var (renderer, mesh, bounds, layerBit) in loose.All)
        {
            if ((mask & layerBit) == 0 || !map.Shows(bounds)) continue;
            if (renderer.StagePart != null || renderer.ShadowCasting == ShadowCastingMode.Off || IsSeeThrough(renderer)) continue;

            // Too many large objects in one map would take seconds to draw.
            if (!overdraw.TryAdd(bounds, mesh, renderer.Transform.ToWorld)) continue;
            casters.Add(new Caster(meshes.Get(mesh), renderer, bounds, SidesOf(renderer)));
        }

        // Objects with the same mesh and sides share a draw call.
        casters.Sort(static (a, b) => a.Mesh.Id != b.Mesh.Id ? a.Mesh.Id.CompareTo(b.Mesh.Id) : a.Sides - b.Sides);
    }

    /// <summary>Removes the objects whose shadows can't be seen.</summary>
    /// <param name="shadowPath">The direction and length of all shadows.</param>
    public void KeepVisible(in Frustum view, Vector3 shadowPath)
    {
        var keptCount = 0;
        for (var i = 0; i < casters.Count; i++)
            if (view.ShowsAlong(casters[i].Bounds, shadowPath)) casters[keptCount++] = casters[i];
        casters.RemoveRange(keptCount, casters.Count - keptCount);
    }

    private static Sides SidesOf(MeshRenderer renderer)
    {
        if (renderer.ShadowCasting == ShadowCastingMode.TwoSided) return Sides.Both;
        var isMirrored = renderer.Transform.ToWorld.GetDeterminant() < 0;
        return isMirrored ? Sides.MirroredFront : Sides.Front;
    }

    public int Count => casters.Count;

    public Bounds BoundsOf(int caster) => casters[caster].Bounds;

    /// <summary>Whether an object is too transparent to cast a shadow.</summary>
    public static bool IsSeeThrough(MeshRenderer renderer)
    {
        foreach (var material in renderer.DrawnMaterials)
        {
            if (material is null) continue;

            // Opaque materials have a destination factor of 0: nothing behind them shows through.
            var isTransparent = material.GetFloat("_DstBlend") != 0 && !IsHardlyFaded(material);
            if (isTransparent || material.Shader is Material.SpeedStrip or Material.LightCurtain) return true;
        }

        return false;
    }

    /// <summary>
    /// Whether a transparent material belongs to an object that is fading, but less than half gone. Unlike glass and water, such objects
    /// write depth. Those with a texture don't count, since it may be transparent itself.
    /// </summary>
    private static bool IsHardlyFaded(Material material) =>
        material.Color.a > 0.5f && material.GetFloat("_ZWrite", 1) != 0 && material.MainTexture == null;

    /// <summary>Draws all objects found by <see cref="Collect"/> into the bound shadow map.</summary>
    public void Draw()
    {
        if (casters.Count == 0) return;
        if (poses.Length < casters.Count) Array.Resize(ref poses, casters.Count * 2);
        for (var i = 0; i < casters.Count; i++)
            poses[i] = new InstanceData(casters[i].Renderer.Transform.ToWorld, material: 0, shadowed: false);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, instances);
        gl.BufferData<InstanceData>(BufferTargetARB.ArrayBuffer, poses.AsSpan(0, casters.Count), BufferUsageARB.StreamDraw);

        // Objects with the same mesh and sides are drawn together, with one call per submesh. Runs longer than MaxInstances are split.
        for (var start = 0; start < casters.Count;)
        {
            var mesh = casters[start].Mesh;
            var sides = casters[start].Sides;
            var end = start + 1;
            var maxEnd = Math.Min(start + mesh.MaxInstances, casters.Count);
            while (end < maxEnd && casters[end].Mesh == mesh && casters[end].Sides == sides) end++;
            if (sides == Sides.Both) gl.Disable(EnableCap.CullFace);
            else gl.Enable(EnableCap.CullFace);
            gl.FrontFace(sides == Sides.MirroredFront ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
            mesh.Bind();
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, instances);
            InstanceData.Describe(gl, start * InstanceData.Size);
            for (var part = 0; part < mesh.Parts.Count; part++) mesh.Draw(part, end - start);
            start = end;
        }

        gl.Enable(EnableCap.CullFace);
        gl.FrontFace(FrontFaceDirection.CW);
    }

    public void Dispose() => gl.DeleteBuffer(instances);
}
