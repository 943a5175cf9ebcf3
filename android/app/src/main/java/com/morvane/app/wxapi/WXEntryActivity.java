package com.morvane.app.wxapi;

import ee.forgr.plugin.capacitor_wechat.WechatResponseActivity;

/** WeChat looks for a class of this name. */
public class WXEntryActivity extends WechatResponseActivity {}
