namespace Rollendra.Game.Workshop;

/// <summary>Sends a packed item to a service. The game has no class that does this: it only packs and checks items.</summary>
public interface IUploadStrategy
{
    Task UploadIt(ItemInfo info, string path, ulong id, Action<float> progress);
}
