namespace Rollendra.Game.Workshop;

/// <summary>What would send a packed item to a service. The game has none: it only packs and checks.</summary>
public interface IUploadStrategy
{
    Task UploadIt(ItemInfo info, string path, ulong id, Action<float> progress);
}
