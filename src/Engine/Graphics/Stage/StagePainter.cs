using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the stage (the still geometry of a level) for one view.</summary>
internal sealed class StagePainter(GL gl, SurfaceBinder surfaces)
{
    private readonly MarbleShade shade = new();

    /// <summary>The vertex indices of the triangles that <see cref="DrawNearMarbles"/> draws.</summary>
    private readonly List<int> indicesNearMarbles = [];
    private readonly List<StageBatch> visibleBatches = [];

    /// <summary>Finds the batches that the view shows.</summary>
    public void Collect(GpuStage? stage, CameraView view)
    {
        visibleBatches.Clear();
        if (stage == null) return;
        foreach (var batch in stage.Geometry.Batches)
            if (Shows(view, batch) && view.Overdraw.TryAdd(batch, stage.Geometry)) visibleBatches.Add(batch);
    }

    /// <summary>Draws the batches that <see cref="Collect"/> has found.</summary>
    public void Draw(GpuStage stage, CameraView view, SurfaceFeatures features, MarblePainter marbles)
    {
        InstanceData.UseIdentity(gl);
        stage.Bind();

        // Parts near a marble are drawn first, with a slower shader that adds the marble's shadow. DrawPlain() draws them again, but those
        // pixels have the same depth and so fail the depth test (less).
        if (marbles.Shadows.Count > 0 && !view.Overdraw.IsExceeded) DrawNearMarbles(stage, view, features | marbles.Features, marbles);
        DrawPlain(stage, features);
        foreach (var batch in visibleBatches)
        {
            if (batch.Look == null) continue;
            surfaces.Use(features | marbles.Features, batch.Look);
            stage.Draw(batch.Start, batch.Count);
        }
    }

    private static bool Shows(CameraView view, StageBatch batch) =>
        (view.Mask & 1u << batch.Layer) != 0 && (view.Camera.NeverCull || view.Frustum.Shows(batch.Bounds));

    /// <summary>Draws the parts near marbles with the marbles' shadows. Only for plain materials: others always have them.</summary>
    private void DrawNearMarbles(GpuStage stage, CameraView view, SurfaceFeatures features, MarblePainter marbles)
    {
        indicesNearMarbles.Clear();
        shade.Begin(view, marbles.Shadows);
        var indices = CollectionsMarshal.AsSpan(stage.Geometry.Indices);
        foreach (var part in stage.Geometry.Parts)
        {
            var isInMask = (view.Mask & 1u << part.Layer) != 0;
            if (part.PlainRun.Count == 0 || !isInMask) continue;

            // Also extends shade.Pixels, the rectangle that is drawn below.
            var isDarkened = shade.AddIfDarkened(part.Bounds);
            if (!isDarkened) continue;
            indicesNearMarbles.AddRange(indices.Slice(part.PlainRun.Start, part.PlainRun.Count));
        }

        if (indicesNearMarbles.Count == 0) return;
        surfaces.UsePlain(features);
        GlState.Scissor(gl, shade.Pixels);
        stage.Draw(indicesNearMarbles);
        GlState.Scissor(gl, view.Pixels);
    }

    /// <summary>Draws the batches of plain materials. Batches that follow each other in the buffer share a draw call.</summary>
    private void DrawPlain(GpuStage stage, SurfaceFeatures features)
    {
        surfaces.UsePlain(features);
        var (start, count) = (0, 0);
        foreach (var batch in visibleBatches)
        {
            // Plain batches come first.
            if (batch.Look != null) break;
            var followsLast = batch.Start == start + count;
            if (!followsLast)
            {
                if (count > 0) stage.Draw(start, count);
                (start, count) = (batch.Start, 0);
            }

            count += batch.Count;
        }

        if (count > 0) stage.Draw(start, count);
    }
}
