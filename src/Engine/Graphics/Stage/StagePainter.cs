using System.Runtime.InteropServices;
using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the gathered stage for one view.</summary>
internal sealed class StagePainter(GL gl, SurfaceBinder surfaces)
{
    /// <summary>How far a marble's shadow can fall.</summary>
    private const float ShadowReach = 5;
    private readonly List<int> near = [];
    private readonly List<StageBatch> shown = [];

    /// <summary>Finds what the view shows.</summary>
    public void Collect(GpuStage? stage, CameraView view)
    {
        shown.Clear();
        if (stage == null) return;
        foreach (var batch in stage.Geometry.Batches)
            if (Shows(view, batch) && view.Overdraw.Allows(batch.Bounds, batch.Layers)) shown.Add(batch);
    }

    public void Draw(GpuStage stage, CameraView view, SurfaceFeatures features, MarblePainter marbles)
    {
        InstanceData.UseIdentity(gl);
        stage.Bind();

        // Blocks near a marble first, with the longer shader: where they show, the other pass fails the depth test and costs nothing.
        if (marbles.Shadows.Count > 0 && !view.Overdraw.IsExceeded)
            DrawNearMarbles(stage, view, features | SurfaceFeatures.Marbles, marbles);
        DrawPlain(stage, features);
        foreach (var batch in shown)
        {
            if (batch.Look == null) continue;
            surfaces.Use(features | (marbles.Shadows.Count > 0 ? SurfaceFeatures.Marbles : 0), batch.Look);
            stage.Draw(batch.Start, batch.Count);
        }
    }

    private static bool Shows(CameraView view, StageBatch batch) =>
        (view.Mask & 1u << batch.Layer) != 0 && (view.Camera.NeverCull || view.Frustum.Shows(batch.Bounds));

    private void DrawNearMarbles(GpuStage stage, CameraView view, SurfaceFeatures features, MarblePainter marbles)
    {
        near.Clear();
        var indices = CollectionsMarshal.AsSpan(stage.Geometry.Indices);
        foreach (var part in stage.Geometry.Parts)
        {
            if (part.PlainRun.Count == 0 || (view.Mask & 1u << part.Layer) == 0 || !IsNear(part.Bounds, view, marbles)) continue;
            near.AddRange(indices.Slice(part.PlainRun.Start, part.PlainRun.Count));
        }

        if (near.Count == 0) return;
        surfaces.UsePlain(features);
        stage.Draw(near);
    }

    private static bool IsNear(in Bounds bounds, CameraView view, MarblePainter marbles)
    {
        var sun = view.Block.Sun;
        var way = new Vector3(sun.X, sun.Y, sun.Z) * -ShadowReach;
        foreach (var (center, radius) in marbles.Shadows)
        {
            var margin = new Vector3(radius + 0.25f);
            if (Meets(center, way, (Vector3)bounds.Min - margin, (Vector3)bounds.Max + margin)) return true;
        }

        return false;
    }

    /// <summary>Whether a way from a point leads through a box.</summary>
    private static bool Meets(Vector3 from, Vector3 way, Vector3 min, Vector3 max)
    {
        var (enter, leave) = (0f, 1f);
        for (var k = 0; k < 3; k++)
        {
            if (MathF.Abs(way[k]) < 1e-6f)
            {
                if (from[k] < min[k] || from[k] > max[k]) return false;
                continue;
            }

            var (a, b) = ((min[k] - from[k]) / way[k], (max[k] - from[k]) / way[k]);
            enter = MathF.Max(enter, MathF.Min(a, b));
            leave = MathF.Min(leave, MathF.Max(a, b));
        }

        return enter <= leave;
    }

    /// <summary>Neighbouring batches are drawn in one go.</summary>
    private void DrawPlain(GpuStage stage, SurfaceFeatures features)
    {
        surfaces.UsePlain(features);
        var (start, count) = (0, 0);
        foreach (var batch in shown)
        {
            if (batch.Look != null) break;
            if (start + count != batch.Start)
            {
                if (count > 0) stage.Draw(start, count);
                (start, count) = (batch.Start, 0);
            }

            count += batch.Count;
        }

        if (count > 0) stage.Draw(start, count);
    }
}
