using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Takes pictures with a camera, one job after the other. Each job carries a payload for the derived class.</summary>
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

    /// <summary>The picture is taken before the call returns. Only if another job is running, this one waits its turn.</summary>
    public void Render(T payload, TextureFormat textureFormat, bool useMipMaps)
    {
        var job = new RenderJob { Payload = payload, TextureFormat = textureFormat, UseMipMaps = useMipMaps };
        renderQueue.Enqueue(job);
        OnJobAdded(job);
        if (!rendering) RenderMeshNow();
    }

    protected virtual void OnJobAdded(RenderJob job) { }

    /// <summary>Prepares the camera. It is already disabled, so that it draws for this job only.</summary>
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

    /// <summary>Takes one picture. If that fails, the camera gets its own settings back.</summary>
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
            // This may be the camera through which a player sees the game, so it must not stay disabled.
            EngineLog.Exception(error, this);
            RestoreCamera();
        }
    }
}
