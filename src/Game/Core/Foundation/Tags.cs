/*
 * Keeps the tag texts in constants, so that a misspelt name fails to compile; MainCamera takes its
 * text from the engine's Camera, so both agree.
 */
using Rollendra.Engine.Graphics;

namespace Rollendra.Game;

/// <summary>Tags for finding scene objects.</summary>
public static class Tags
{
    public const string None = "";
    public const string GameManager = "GameManager";
    public const string CameraManager = "CameraManager";
    public const string InGameEditor = "InGameEditor";
    public const string Actor = "Actor";
    public const string StartCheckpoint = "StartCheckpoint";
    public const string EndCheckpoint = "EndCheckpoint";
    public const string MainCamera = Camera.MainTag;
}
