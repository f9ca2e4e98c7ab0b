using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Takes pictures with a camera, one job after the other. What a job carries is told to those who prepare and receive.</summary>
public abstract class CameraSnapshot<T> : Component
{
    [Stored] private Camera camera = null!;
    private readonly Queue<RenderJob> renderQueue = [];
    private bool rendering;
    private bool prevEnabled;
    private Rect prevRect;
    private uint prevMask;
    private RenderTexture? prevTarget;

    public sealed class RenderJob
    {
        public required T Payload { get; init; }
        public TextureFormat TextureFormat { get; init; } = TextureFormat.RGBA32;
        public bool UseMipMaps { get; init; }
    }

    public Camera Camera
    {
        get => camera;
        set => camera = value;
    }

    /// <summary>The picture is there when the call returns; a job from within another one waits for its turn.</summary>
    public void Render(T payload, TextureFormat textureFormat, bool useMipMaps)
    {
        var job = new RenderJob { Payload = payload, TextureFormat = textureFormat, UseMipMaps = useMipMaps };
        renderQueue.Enqueue(job);
        OnJobAdded(job);
        if (!rendering) RenderMeshNow();
    }

    protected virtual void OnJobAdded(RenderJob job) { }

    /// <summary>The camera is switched off already, so that it draws for this job alone.</summary>
    protected virtual void OnPreSnapshot(RenderJob job) { }

    /// <summary>The texture is new and belongs to whoever asked for it.</summary>
    protected virtual void OnPostSnapshot(RenderJob job, Texture2D texture) { }

    /// <summary>Gives the camera back the view that it had before the job.</summary>
    protected virtual void RestoreCamera()
    {
        camera.Enabled = prevEnabled;
        camera.Viewport = prevRect;
        camera.CullingMask = prevMask;
        camera.TargetTexture = prevTarget;
    }

    private void RenderMeshNow()
    {
        rendering = true;
        while (renderQueue.TryDequeue(out var job)) Render(job);
        rendering = false;
    }

    private void Render(RenderJob job)
    {
        if (camera is not { IsAlive: true })
        {
            EngineLog.Error("A picture was asked for without a camera.", this);
            return;
        }

        prevEnabled = camera.Enabled;
        prevRect = camera.Viewport;
        prevMask = camera.CullingMask;
        prevTarget = camera.TargetTexture;
        try
        {
            camera.Enabled = false;
            OnPreSnapshot(job);
            OnPostSnapshot(job, camera.RenderToTexture(job.TextureFormat, job.UseMipMaps));
        }
        catch (Exception error)
        {
            // It may be a player's own camera, which must not stay dark.
            EngineLog.Exception(error, this);
            RestoreCamera();
        }
    }
}
