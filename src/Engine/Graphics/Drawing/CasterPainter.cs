using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the shadows of things that are not part of the stage (a level's still geometry).</summary>
internal sealed class CasterPainter(GL gl, MeshStore meshes, LooseMeshes loose) : IDisposable
{
    private readonly uint instances = gl.GenBuffer();
    private readonly List<Caster> casters = [];
    private readonly Overdraw overdraw = new();
    private InstanceData[] poses = new InstanceData[32];

    private readonly record struct Caster(GpuMesh Mesh, MeshRenderer Renderer, Bounds Bounds, Sides Sides);

    /// <summary>Which sides of its triangles throw an object's shadow.</summary>
    private enum Sides { Front, MirroredFront, Both }

    /// <summary>Finds everything that throws a shadow into a map.</summary>
    public void Collect(uint mask, in Frustum map)
    {
        casters.Clear();
        overdraw.Begin(map);
        foreach (var (renderer, mesh, bounds, layerBit) in loose.All)
        {
            if ((mask & layerBit) == 0 || !map.Shows(bounds)) continue;
            if (renderer.OnStage != null || renderer.ShadowCasting == ShadowCastingMode.Off || IsSeeThrough(renderer)) continue;
            if (!overdraw.TryAdd(bounds, mesh, renderer.Transform.ToWorld)) continue;
            casters.Add(new Caster(meshes.Get(mesh), renderer, bounds, SidesOf(renderer)));
        }

        // Things with the same mesh and sides are drawn together.
        casters.Sort(static (a, b) => a.Mesh.Id != b.Mesh.Id ? a.Mesh.Id.CompareTo(b.Mesh.Id) : a.Sides - b.Sides);
    }

    /// <summary>Drops the things whose shadows don't reach the view when they fall along <paramref name="fall"/>.</summary>
    public void KeepSeen(in Frustum view, Vector3 fall)
    {
        var keptCount = 0;
        for (var i = 0; i < casters.Count; i++)
            if (view.ShowsAlong(casters[i].Bounds, fall)) casters[keptCount++] = casters[i];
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

    public static bool IsSeeThrough(MeshRenderer renderer)
    {
        foreach (var material in renderer.DrawnMaterials)
        {
            if (material is null) continue;

            // An opaque material multiplies what is behind it by 0.
            if (material.GetFloat("_DstBlend") != 0 || material.Shader is Material.SpeedStrip or Material.LightCurtain) return true;
        }

        return false;
    }

    /// <summary>Draws all that was collected into the shadow map.</summary>
    public void Draw()
    {
        if (casters.Count == 0) return;
        if (poses.Length < casters.Count) Array.Resize(ref poses, casters.Count * 2);
        for (var i = 0; i < casters.Count; i++) poses[i] = new InstanceData(casters[i].Renderer.Transform.ToWorld, 0, false);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, instances);
        gl.BufferData<InstanceData>(BufferTargetARB.ArrayBuffer, poses.AsSpan(0, casters.Count), BufferUsageARB.StreamDraw);

        // One call draws a run of things that have the same mesh and sides, as far as their number allows.
        for (var start = 0; start < casters.Count;)
        {
            var mesh = casters[start].Mesh;
            var sides = casters[start].Sides;
            var end = start + 1;
            var farthestEnd = Math.Min(start + mesh.MaxInstances, casters.Count);
            while (end < farthestEnd && casters[end].Mesh == mesh && casters[end].Sides == sides) end++;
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
